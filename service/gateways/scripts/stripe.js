/* Replaces the provider's browser script. Cards ending in 0002 are declined. */
(() => {
  // The first matching pattern wins, and a number that matches none becomes 'Card'. The names
  // consist of letters only, because the service's token pattern accepts nothing else in that
  // place.
  const BRANDS = [
    [/^4/, 'Visa'],
    [/^(5|2)/, 'MasterCard'],
    [/^3[47]/, 'AmericanExpress'],
  ];

  // Luhn check: counted from the right, every second digit is doubled, and 9 is taken off results
  // above 9. In 4242 4242 4242 4242 each pair 42 gives 8 + 2 = 10, so the sum is 80 and the number
  // passes.
  function isNumber(number) {
    const sum = [...number].reverse().reduce((total, digit, index) => {
      const value = Number(digit) * (index % 2 ? 2 : 1);
      return total + (value > 9 ? value - 9 : value);
    }, 0);
    return number.length >= 14 && sum % 10 === 0;
  }

  const FIELDS = {
    cardNumber: ['Card number', 'cc-number', 'Card number', 23],
    cardExpiry: ['Expiry date', 'cc-exp', 'MM / YY', 7],
    cardCvc: ['Security code', 'cc-csc', 'CVC', 4],
  };

  /** Returns the error of a field. Until the field is complete, only reports errors that more digits can't fix. */
  const ERRORS = {
    // While typing, a number under 16 digits gets no error, as more digits may still make it
    // valid. Once complete, an empty field is incomplete, but a short or mistyped number is
    // invalid.
    cardNumber(number, isComplete) {
      if (isComplete ? isNumber(number) : number.length < 16 || isNumber(number)) return '';
      return number ? 'Your card number is invalid.' : 'Your card number is incomplete.';
    },
    cardExpiry(expiry, isComplete) {
      if (expiry.length < 4) return isComplete ? "Your card's expiration date is incomplete." : '';
      const [month, year] = [Number(expiry.slice(0, 2)), 2000 + Number(expiry.slice(2))];
      const now = new Date();
      if (year < now.getFullYear()) return "Your card's expiration year is in the past.";
      // A card is good through its last month. getMonth() counts from 0, so in March it returns 2:
      // 02 is over, while 03 still passes.
      const isOver = month < 1 || month > 12 || (year === now.getFullYear() && month <= now.getMonth());
      return isOver ? "Your card's expiration date is in the past." : '';
    },
    cardCvc: (code, isComplete) =>
      isComplete && code.length < 3 ? "Your card's security code is incomplete." : '',
  };

  class CardField {
    #listeners = [];
    #element = document.createElement('div');

    constructor(name, options, card) {
      const [label, complete, placeholder, length] = FIELDS[name];
      this.card = card;
      this.name = name;
      const root = this.#element.attachShadow({ mode: 'open' });
      root.innerHTML = `
        <style></style>
        <input aria-label="${label}" inputmode="numeric" autocomplete="${complete}" placeholder="${placeholder}" maxlength="${length}" />`;
      this.input = root.querySelector('input');
      this.input.addEventListener('input', () => this.#onInput());
      this.update(options);
    }

    update({ style: { base = {} } = {} } = {}) {
      this.#element.shadowRoot.querySelector('style').textContent = `
        input {
          display: block; width: 100%; padding: 0; border: 0; outline: 0; background: none;
          color: ${base.color ?? 'inherit'}; font: ${base.fontSize ?? '16px'}/1.4 ${base.fontFamily ?? 'sans-serif'};
        }
        input::placeholder { color: ${base['::placeholder']?.color ?? 'grey'}; opacity: 1; }`;
    }

    /**
     * Rebuilds the text from its digits after each input. The lookahead adds a separator only when
     * another digit follows, so '4242' stays as it is and '42424' becomes '4242 4'. A trailing
     * separator would come back whenever the user deleted it.
     */
    #onInput() {
      const { input, name } = this;
      if (name === 'cardNumber') input.value = this.digits.replace(/(.{4})(?=.)/g, '$1 ');
      if (name === 'cardExpiry') input.value = this.digits.slice(0, 4).replace(/^(..)(?=.)/, '$1 / ');
      const message = this.error(false);
      // Completeness uses the strict check and the message the lenient one, so a half-typed '4242'
      // is neither complete nor an error.
      const change = { complete: !this.error(true), error: message ? { message } : undefined };
      for (const listener of this.#listeners) listener(change);
    }

    get digits() {
      return this.input.value.replace(/\D/g, '');
    }

    error(isComplete) {
      return ERRORS[this.name](this.digits, isComplete);
    }

    mount(container) {
      container.replaceChildren(this.#element);
    }

    destroy() {
      this.#element.remove();
    }

    on(event, listener) {
      if (event === 'change') this.#listeners.push(listener);
    }
  }

  // Needs fields that passed their strict checks, as match() returns null for an empty expiry.
  // Digits 1226 and a Visa number ending in 4242 give an id starting with tok_Visa_4242_12_2026_.
  // The service reads the card from these parts, so their order and the underscores must agree
  // with its TOKEN pattern.
  function createToken({ cardNumber, cardExpiry }) {
    const number = cardNumber.digits;
    const brand = BRANDS.find(([pattern]) => pattern.test(number))?.[1] ?? 'Card';
    const [month, year] = cardExpiry.digits.match(/../g);
    const last4 = number.slice(-4);
    return {
      id: `tok_${brand}_${last4}_${month}_20${year}_${crypto.randomUUID().slice(0, 8)}`,
      card: { brand, last4, exp_month: Number(month), exp_year: 2000 + Number(year) },
    };
  }

  window.Stripe = class {
    constructor(key) {
      if (!key) throw new Error('Please call Stripe() with your publishable key.');
    }

    /**
     * Fields created from one elements() call share the card object, so any one of them leads
     * createToken to the others.
     */
    elements() {
      const card = {};
      return { create: (name, options) => (card[name] = new CardField(name, options, card)) };
    }

    /**
     * Failures come back as { error }, not as a rejection. Fields are checked in the order they
     * were created and the first error wins, before the declined ending. The createToken called at
     * the end is the function above, not this method.
     */
    async createToken({ card }) {
      await new Promise((done) => setTimeout(done, 200));
      const error = Object.values(card)
        .map((field) => field.error(true))
        .find(Boolean);
      const isDeclined = card.cardNumber.digits.endsWith('0002');
      const message = error || (isDeclined && 'Your card was declined.');
      return message ? { error: { message } } : { token: createToken(card) };
    }
  };
})();
