import { clientReport } from './client-report';

describe('clientReport', () => {
  it.each([
    // The service sends "nothing due" as text or as a number. Only text is shown as an amount.
    [{ amountdue: '0.00', amountcredit: null }, '$0.00', null, true],
    [{ amountdue: 0 }, null, null, true],
    [{ amountdue: '1130.5' }, '$1,130.50', null, false],
    [{ amountdue: null, amountcredit: '20' }, null, '$20.00', false],
    [{}, null, null, false],
  ])('reads the balance in %j', (sent, amountdue, amountcredit, isBalanced) => {
    expect(clientReport(sent, '$')).toMatchObject({ amountdue, amountcredit, isBalanced });
  });

  it('formats the prices of packages and memberships', () => {
    const sent = { packages: [{ cost: '590' }], memberships: [{ payment: '<b>$89.00</b> / month' }] };
    const { packages, memberships } = clientReport(sent, '$');
    expect([packages?.[0].cost, memberships?.[0].cost]).toEqual(['$590.00', '$89.00']);
  });
});
