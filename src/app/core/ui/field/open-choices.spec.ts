/*
 * Puts small forms into the page as plain HTML, clicks one element and counts the calls of a fake
 * `showPicker` on the `select`.
 */
import { openChoices } from './open-choices';

const SIGN = '<ion-icon name="chevron-expand"></ion-icon>';

// Once for all rows: the listener sits on `document`, so it outlives each new body, and a second
// one would double the count.
beforeAll(openChoices);

it.each([
  ['the label', `<label><b>Place</b><select></select>${SIGN}</label>`, 'b', true],
  ['the icon', `<label><b>Place</b><select></select>${SIGN}</label>`, 'ion-icon', true],
  [
    'the icon after a number',
    `<label><b>Classes</b><input><span><select></select>${SIGN}</span></label>`,
    'ion-icon',
    true,
  ],
  [
    'the label of a number',
    `<label><b>Classes</b><input><span><select></select>${SIGN}</span></label>`,
    'b',
    false,
  ],
  [
    'a disabled label',
    '<fieldset disabled><label><b>Place</b><select></select></label></fieldset>',
    'b',
    false,
  ],
  ['a switch', '<label><select></select><input type="checkbox"></label>', 'input', false],
])('a tap on %s only opens its own list', (_, html, tapped, isOpen) => {
  document.body.innerHTML = html;
  const showPicker = vi.fn();
  Object.assign(document.querySelector('select') ?? {}, { showPicker });
  document.querySelector<HTMLElement>(tapped)?.click();
  expect(showPicker).toHaveBeenCalledTimes(isOpen ? 1 : 0);
});
