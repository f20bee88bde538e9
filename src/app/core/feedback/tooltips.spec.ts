/*
 * Sends a bubbling `mouseover` from the input and compares the whole markup, so both the removed
 * and the kept title are checked.
 */
import { hideTitleTooltips } from './tooltips';

it('removes the titles of components under the mouse, but not those of other elements', () => {
  hideTitleTooltips();
  document.body.innerHTML = '<app-form title="Notes"><p title="5 May"><input></p></app-form>';
  document.querySelector('input')?.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
  expect(document.body.innerHTML).toBe('<app-form><p title="5 May"><input></p></app-form>');
});
