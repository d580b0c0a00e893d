const links: ReadonlySet<string> = new Set(['href', 'xlink:href', 'src', 'action', 'formaction', 'data']);

/** Whether an attribute contains a URL. */
export function isLink(attribute: string): boolean {
  return links.has(attribute);
}

/** Browsers ignore spaces and control characters in URLs. */
const notRead = /[\0-\x20]/g;

/** Whether a URL runs a script. */
export function leadsToScript(address: string): boolean {
  return /^(?:javascript|vbscript):/i.test(address.replace(notRead, ''));
}

/** Whether an attribute contains code or markup that the browser runs. Such attributes must not be bound. */
export function holdsCode(attribute: string): boolean {
  return attribute.startsWith('on') || attribute === 'srcdoc';
}
