/**
 * Lets the user choose a file, and returns null if they cancel. Call it directly in the handler of a tap,
 * before any loading, as browsers silently refuse otherwise.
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
