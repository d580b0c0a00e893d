import purify from 'dompurify';

/**
 * Markup from a server, a file or another app as nodes that may enter the page: without scripts, handlers, script links
 * and styles.
 */
export function cleanMarkup(markup: string): Node[] {
  // Within a document that has no page nothing runs or loads before it is cleaned.
  const holder = document.createElement('template').content.ownerDocument.createElement('div');
  holder.innerHTML = markup;
  purify.sanitize(holder, { IN_PLACE: true, USE_PROFILES: { html: true }, FORBID_TAGS: ['style'] });
  const nodes = [...holder.childNodes];
  holder.replaceChildren();
  return nodes;
}
