const links: ReadonlySet<string> = new Set(['href', 'xlink:href', 'src', 'action', 'formaction', 'data']);

/** Whether an attribute's text is an address that somebody may follow. */
export function isLink(attribute: string): boolean {
  return links.has(attribute);
}

/** Browsers skip blanks and control characters when they read an address. */
const notRead = /[\0-\x20]/g;

/** Whether following an address would run its text. */
export function leadsToScript(address: string): boolean {
  return /^(?:javascript|vbscript):/i.test(address.replace(notRead, ''));
}

/** Attributes whose text is code or markup that runs, so that no value may be bound to them. */
export function holdsCode(attribute: string): boolean {
  return attribute.startsWith('on') || attribute === 'srcdoc';
}
