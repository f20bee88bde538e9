/**
 * A file of the phone or computer, or nothing when none is chosen. Browsers open the file picker only right after a tap, and
 * say nothing when they don't: load nothing before it.
 */
export function chooseFile(accept: string, capture = ''): Promise<File | null> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = accept;
  input.hidden = true;
  if (capture) input.capture = capture;
  document.body.append(input);
  return new Promise<File | null>((resolve) => {
    input.onchange = () => resolve(input.files?.[0] ?? null);
    input.oncancel = () => resolve(null);
    input.click();
  }).finally(() => input.remove());
}
