import { cleanMarkup } from '../cleanMarkup.ts';

/** Elements that are allowed in messages and help texts. */
const allowedElements = new Set(
  'a abbr b blockquote br code dd del div dl dt em hr i ins kbd li mark ol p pre q s small span strong sub sup u ul wbr'.split(
    ' ',
  ),
);
const allowedAttributes = new Set(['class', 'dir', 'href', 'lang', 'title']);

function keepAllowed(parent: ParentNode): void {
  for (const child of [...parent.children]) {
    if (!allowedElements.has(child.localName)) {
      child.remove();
      continue;
    }
    for (const name of child.getAttributeNames()) if (!allowedAttributes.has(name)) child.removeAttribute(name);
    keepAllowed(child);
  }
}

/** Whether a text is markup. Such a text begins with `<html>` and ends with `</html>`. */
export function isHTMLContent(text: string): boolean {
  return text.startsWith('<html>') && text.endsWith('</html>');
}

/** Converts the markup of a message to nodes. Keeps only formatted text, lists and links. */
export function cleanHtml(markup: string): DocumentFragment {
  const template = document.createElement('template');
  template.innerHTML = markup;
  keepAllowed(template.content);
  const cleaned = document.createDocumentFragment();
  cleaned.append(...cleanMarkup(template.innerHTML));
  return cleaned;
}
