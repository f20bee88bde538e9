import { DocumentConstants } from '../../core/constants/document.constants.ts';

const { ACCESS_TYPE, MIME_TYPES } = DocumentConstants;

/** Splits off the extension. Names such as ".profile" have none. */
export function splitName(name: string): { readonly stem: string; readonly extension: string } {
  const [, stem = name, extension = ''] = /^(.+)\.([^.]+)$/s.exec(name) ?? [];
  return { stem, extension };
}

/**
 * Returns the media type of a file that can be uploaded, or else undefined. Falls back to the extension, as some systems
 * give no type or the wrong one.
 */
export function acceptedType(name: string, type = ''): string | undefined {
  const extension = splitName(name).extension.toLowerCase();
  const named = Object.hasOwn(MIME_TYPES, extension) ? MIME_TYPES[extension] : '';
  return [type, named].find((found) => ACCESS_TYPE.includes(found));
}

/** Adds an extension if the name has none that fits its type, so that the file can be opened. */
export function openableName(name: string, type: string): string {
  if (acceptedType(name) === type) return name;
  const extension = Object.keys(MIME_TYPES).find((key) => MIME_TYPES[key] === type);
  return extension ? `${name}.${extension}` : name;
}
