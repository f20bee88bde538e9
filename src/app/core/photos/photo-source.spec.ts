/*
 * Follows one cancelled camera request in a browser, with the input's click stubbed.
 */
import { TestBed } from '@angular/core/testing';
import { PhotoSource } from './photo-source';

it("opens the browser's file chooser within the tap, and rejects if it is cancelled", async () => {
  const click = vi.spyOn(HTMLInputElement.prototype, 'click').mockReturnValue();
  const taken = TestBed.inject(PhotoSource).take('camera');
  // Nothing is awaited before this check, so a click after an await would fail it.
  expect(click).toHaveBeenCalledOnce();
  const [input] = click.mock.contexts as HTMLInputElement[];
  input.dispatchEvent(new Event('cancel'));
  await expect(taken).rejects.toThrow();
  expect(input.isConnected).toBe(false);
  click.mockRestore();
});
