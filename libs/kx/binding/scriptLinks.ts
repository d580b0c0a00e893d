const linkAttributes: ReadonlySet<string> = new Set(['href', 'xlink:href', 'src', 'action', 'formaction', 'data']);

/** Whether an attribute contains a URL. */
export function isLink(attribute: string): boolean {
  return linkAttributes.has(attribute);
}

/** Browsers ignore spaces and control characters in URLs. */
const ignoredCharacters = /[\0-\x20]/g;

/** Whether a URL runs a script. */
export function runsScript(address: string): boolean {
  return /^(?:javascript|vbscript):/i.test(address.replace(ignoredCharacters, ''));
}

/** Whether an attribute contains code or markup that the browser runs. Such attributes must not be bound. */
export function isCodeAttribute(attribute: string): boolean {
  return attribute.startsWith('on') || attribute === 'srcdoc';
}
