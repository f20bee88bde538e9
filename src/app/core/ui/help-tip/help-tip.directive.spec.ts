/*
 * Opens tips directly or through the directive, and checks what closes them: scrolling, time, or a
 * tap outside a link. The bubble is appended to the body, not to the fixture, so the tests look
 * for it in `document`.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { HelpTipDirective, showTip } from './help-tip.directive';

@Component({ imports: [HelpTipDirective], template: '<i helpTip="Half price"></i>' })
class Page {}

it('a tip closes when the page is scrolled with a mouse', () => {
  const page = document.body.appendChild(document.createElement('div'));
  const scroller = document.createElement('div');
  // Scrolls its content in a shadow root, as pages do.
  page.attachShadow({ mode: 'open' }).append(scroller);
  showTip(page, 'Half price');
  const tip = document.querySelector('.help-tip');
  expect(tip?.isConnected).toBe(true);
  // `composed` lets the event leave the shadow root; without it, the listener on `document` would
  // never hear it.
  scroller.dispatchEvent(new WheelEvent('wheel', { bubbles: true, composed: true }));
  expect(tip?.isConnected).toBe(false);
  page.remove();
});

it.each(['Enter', ' '])('the "%s" key shows the tip', async (key) => {
  const page = TestBed.createComponent(Page);
  await page.whenStable();
  const sign = (page.nativeElement as HTMLElement).querySelector('i');
  sign?.dispatchEvent(new KeyboardEvent('keydown', { key }));
  expect(document.querySelector('.help-tip')?.textContent).toBe('Half price');
  document.querySelector('.help-tip')?.remove();
});

// Both sides of the limit: 200 letters are not more than `LONG_TEXT`, 201 are.
it.each([
  [200, 3000],
  [201, 5000],
])('a tip of %d letters shows for %d ms', (letters, time) => {
  // Must come before `showTip`, which starts its timer at once.
  vi.useFakeTimers();
  showTip(document.body, 'a'.repeat(letters));
  vi.advanceTimersByTime(time - 1);
  expect(document.querySelector('.help-tip')).not.toBeNull();
  vi.advanceTimersByTime(1);
  expect(document.querySelector('.help-tip')).toBeNull();
  vi.useRealTimers();
});

it('a link in a tip can be tapped', async () => {
  showTip(document.body, 'See <a href="https://example.com">our site</a>');
  // The markup is filled in asynchronously, so the link may not exist yet.
  const link = await vi.waitUntil(() => document.querySelector('.help-tip a'));
  link.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  expect(link.isConnected).toBe(true);
  // A tap elsewhere removes the whole bubble, and the link with it.
  document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  expect(link.isConnected).toBe(false);
});
