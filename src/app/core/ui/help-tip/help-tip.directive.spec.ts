import { showTip } from './help-tip.directive';

it('a tip closes when the page is scrolled with a mouse', () => {
  const page = document.body.appendChild(document.createElement('div'));
  const scroller = document.createElement('div');
  // Scrolls its content in a shadow root, as pages do.
  page.attachShadow({ mode: 'open' }).append(scroller);
  showTip(page, 'Half price');
  const tip = document.querySelector('.help-tip');
  expect(tip?.isConnected).toBe(true);
  scroller.dispatchEvent(new WheelEvent('wheel', { bubbles: true, composed: true }));
  expect(tip?.isConnected).toBe(false);
  page.remove();
});
