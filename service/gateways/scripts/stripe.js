/* Stands in for the card provider's browser script. Cards that end in 0002 are refused. */
(() => {
  const BRANDS = [
    [/^4/, 'Visa'],
    [/^(5|2)/, 'MasterCard'],
    [/^3[47]/, 'AmericanExpress'],
  ];
  const digits = (input) => input.value.replace(/\D/g, '');

  function isNumber(number) {
    const sum = [...number].reverse().reduce((total, digit, place) => {
      const value = Number(digit) * (place % 2 ? 2 : 1);
      return total + (value > 9 ? value - 9 : value);
    }, 0);
    return number.length >= 14 && sum % 10 === 0;
  }

  class CardField {
    #listeners = [];
    #place;

    constructor({ style = {} } = {}) {
      const { base = {} } = style;
      this.#place = document.createElement('div');
      const root = this.#place.attachShadow({ mode: 'open' });
      root.innerHTML = `
        <style>
          div { display: flex; gap: 16px; }
          input {
            min-width: 0; padding: 0; border: 0; outline: 0; background: none;
            color: ${base.color ?? 'inherit'}; font: ${base.fontSize ?? '16px'}/24px ${base.fontFamily ?? 'sans-serif'};
          }
          input::placeholder { color: ${base['::placeholder']?.color ?? 'grey'}; opacity: 1; }
          input:first-child { flex: 1; }
          input + input { field-sizing: content; }
        </style>
        <div>
          <input aria-label="Card number" inputmode="numeric" autocomplete="cc-number" placeholder="Card number" maxlength="23" />
          <input aria-label="Expiry date" inputmode="numeric" autocomplete="cc-exp" placeholder="MM / YY" maxlength="7" size="7" />
          <input aria-label="Security code" inputmode="numeric" autocomplete="cc-csc" placeholder="CVC" maxlength="4" size="4" />
        </div>`;
      [this.number, this.expiry, this.code] = root.querySelectorAll('input');
      root.addEventListener('input', ({ target }) => this.#typed(target));
    }

    #typed(input) {
      if (input === this.number) input.value = digits(input).replace(/(.{4})(?=.)/g, '$1 ');
      if (input === this.expiry)
        input.value = digits(input)
          .slice(0, 4)
          .replace(/^(..)(?=.)/, '$1 / ');
      const message = this.fault(false);
      const change = { complete: !this.fault(true), error: message ? { message } : undefined };
      for (const listener of this.#listeners) listener(change);
    }

    /** What is wrong with the card; while it is being typed only with what is whole already. */
    fault(isWhole) {
      const number = digits(this.number);
      const expiry = digits(this.expiry);
      if (isWhole ? !isNumber(number) : number.length >= 16 && !isNumber(number))
        return number ? 'Your card number is invalid.' : 'Your card number is incomplete.';
      if (expiry.length < 4) return isWhole ? "Your card's expiration date is incomplete." : '';
      const [month, year] = [Number(expiry.slice(0, 2)), 2000 + Number(expiry.slice(2))];
      const now = new Date();
      if (year < now.getFullYear()) return "Your card's expiration year is in the past.";
      if (month < 1 || month > 12 || (year === now.getFullYear() && month <= now.getMonth()))
        return "Your card's expiration date is in the past.";
      return isWhole && digits(this.code).length < 3 ? "Your card's security code is incomplete." : '';
    }

    get token() {
      const number = digits(this.number);
      const brand = BRANDS.find(([pattern]) => pattern.test(number))?.[1] ?? 'Card';
      const [month, year] = digits(this.expiry).match(/../g);
      const last4 = number.slice(-4);
      return {
        id: `tok_${brand}_${last4}_${month}_20${year}_${crypto.randomUUID().slice(0, 8)}`,
        card: { brand, last4, exp_month: Number(month), exp_year: 2000 + Number(year) },
      };
    }

    get isRefused() {
      return digits(this.number).endsWith('0002');
    }

    mount(place) {
      place.replaceChildren(this.#place);
    }

    destroy() {
      this.#place.remove();
    }

    on(event, listener) {
      if (event === 'change') this.#listeners.push(listener);
    }
  }

  window.Stripe = class {
    constructor(key) {
      if (!key) throw new Error('Please call Stripe() with your publishable key.');
    }

    elements() {
      return { create: (_kind, options) => new CardField(options) };
    }

    async createToken(card) {
      await new Promise((done) => setTimeout(done, 200));
      const message = card.fault(true) || (card.isRefused && 'Your card was declined.');
      return message ? { error: { message } } : { token: card.token };
    }
  };
})();
