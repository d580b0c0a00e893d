const linkAttributes: ReadonlySet<string> = new Set(['href', 'xlink:href', 'src', 'action', 'formaction', 'data']);

/** Browsers skip blanks and control characters when they read where a link leads. */
const notRead = /[\0-\x20]/g;

/** Whether the attribute would make code of its text: a script as the target of a link. */
export function isScriptLink(attribute: string, text: string): boolean {
  return linkAttributes.has(attribute) && /^(?:javascript|vbscript):/i.test(text.replace(notRead, ''));
}

/** Attributes whose text is code or markup that runs, so that no value may be bound to them. */
export function holdsCode(attribute: string): boolean {
  return attribute.startsWith('on') || attribute === 'srcdoc';
}
