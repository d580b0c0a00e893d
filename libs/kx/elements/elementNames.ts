/** Names with a hyphen that the HTML standard reserves. */
const reserved: ReadonlySet<string> = new Set([
  'annotation-xml',
  'color-profile',
  'font-face',
  'font-face-format',
  'font-face-name',
  'font-face-src',
  'font-face-uri',
  'missing-glyph',
]);

const letters =
  '[-.0-9_a-z\\u{B7}\\u{C0}-\\u{D6}\\u{D8}-\\u{F6}\\u{F8}-\\u{37D}\\u{37F}-\\u{1FFF}\\u{200C}-\\u{200D}' +
  '\\u{203F}-\\u{2040}\\u{2070}-\\u{218F}\\u{2C00}-\\u{2FEF}\\u{3001}-\\u{D7FF}\\u{F900}-\\u{FDCF}' +
  '\\u{FDF0}-\\u{FFFD}\\u{10000}-\\u{EFFFF}]*';
const pattern = new RegExp(`^[a-z]${letters}-${letters}$`, 'u');

/**
 * Whether an element with this name can be a custom element. Names that begin with "kx-bind-" belong to view bindings.
 */
export function isValidCustomElementName(name: string): boolean {
  return name.includes('-') && !name.startsWith('kx-bind-') && !reserved.has(name) && pattern.test(name);
}

/** Returns "VkmCardElement" for "kx-vkm-card". */
export function tagNameToElementClassName(tag: string): string {
  const name = tag.toLowerCase();
  const words = name.slice(name.indexOf('-')).replace(/-(.)/g, (_, character: string) => character.toUpperCase());
  return `${words}Element`;
}
