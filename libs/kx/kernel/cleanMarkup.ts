import purify from 'dompurify';

/**
 * Markup from a server, a file or another app as nodes that may enter the page: without scripts, handlers, script links
 * and styles.
 */
export function cleanMarkup(markup: string): Node[] {
  const fragment = purify.sanitize(markup, {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style'],
    RETURN_DOM_FRAGMENT: true,
  });
  const nodes = [...(fragment?.childNodes ?? [])];
  fragment?.replaceChildren();
  return nodes;
}
