import { DocumentConstants } from '../../core/constants/document.constants.ts';

const { ACCESS_TYPE, MIME_TYPES } = DocumentConstants;

/** A name without its extension, and that extension. What only begins with a point has none. */
export function splitName(name: string): { readonly stem: string; readonly extension: string } {
  const [, stem = name, extension = ''] = /^(.+)\.([^.]+)$/s.exec(name) ?? [];
  return { stem, extension };
}

/** The media type of a file that may be uploaded, else nothing. Some systems give it none, or not that of its name. */
export function acceptedType(name: string, type = ''): string | undefined {
  const extension = splitName(name).extension.toLowerCase();
  const named = Object.hasOwn(MIME_TYPES, extension) ? MIME_TYPES[extension] : '';
  return [type, named].find((found) => ACCESS_TYPE.includes(found));
}

/** The name with an extension by which the file can be opened, added where it is missing. */
export function openableName(name: string, type: string): string {
  if (acceptedType(name) === type) return name;
  const extension = Object.keys(MIME_TYPES).find((key) => MIME_TYPES[key] === type);
  return extension ? `${name}.${extension}` : name;
}
