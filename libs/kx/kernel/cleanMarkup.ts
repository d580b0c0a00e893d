import purify from 'dompurify';

/**
 * Converts untrusted markup to nodes that can safely be inserted into the page. Removes scripts, event handlers, script
 * links and styles.
 */
export function cleanMarkup(markup: string): Node[] {
  // Belongs to an inert document, in which nothing runs or loads before the markup is cleaned.
  const holder = document.createElement('template').content.ownerDocument.createElement('div');
  holder.innerHTML = markup;
  purify.sanitize(holder, { IN_PLACE: true, USE_PROFILES: { html: true }, FORBID_TAGS: ['style'] });
  const nodes = [...holder.childNodes];
  holder.replaceChildren();
  return nodes;
}
