/* Replaces the provider's browser script. Numbers ending in 0002 are declined, those ending in 0119 get no reply. */
(() => {
  // A missing element gives an empty string instead of an exception, so the checks after a click
  // can report it through submitError.
  const valueOf = (id) => document.getElementById(id)?.value ?? '';

  window.eziDebit = {
    init(publicKey, options, endPoint) {
      const button = document.getElementById(options.submitButton);
      if (!publicKey || !endPoint || !button)
        throw new Error('eziDebit.init lacks its key, address or button');
      // With a cardNumber option the form takes a card, otherwise the number comes from the
      // accountNumber field.
      const isCard = Boolean(options.cardNumber);
      // Assigning onclick replaces the handler of an earlier init, so one click gets one reply.
      button.onclick = (click) => {
        click.preventDefault();
        const number = valueOf(isCard ? options.cardNumber : options.accountNumber);
        // Returns before the timer starts, so neither callback runs.
        if (number.endsWith('0119')) return;
        setTimeout(() => {
          if (!valueOf(options.customerRef)) options.submitError('Unknown customer');
          else if (!number)
            options.submitError(`You have not supplied ${isCard ? 'credit card' : 'bank account'} details`);
          else if (number.endsWith('0002')) options.submitError('The details were declined');
          else options.submitCallback();
        }, 200);
      };
    },
  };
})();
