import purify from 'dompurify';
import { contentAddress, linkAddress } from './addresses.ts';

/** Elements that messages must not contain, because they would restyle the page, ask for input or load content. */
const forbiddenTags = [
  'style',
  'form',
  'input',
  'textarea',
  'select',
  'button',
  'dialog',
  'picture',
  'source',
  'track',
];
/** With the page's classes, a message could cover the page. With `for`, a label could press the page's own buttons. */
const forbiddenAttributes = ['style', 'class', 'id', 'name', 'for', 'srcset', 'poster', 'background'];

const tagPattern = /<[a-z](?:"[^"]*"|'[^']*'|[^'"<>])*>/gi;
// With "\s+", many spaces in a tag would block the page for seconds.
const attributePattern = /\s([^\s"'<>/=]+)(?:\s*=\s*(?:"[^"]*"|'[^']*'|[^\s"'<>=]+))?/g;

/**
 * Removes event handlers and styles, which browsers report as violations of the content security policy even if they
 * have no effect. This isn't a security measure: the markup is sanitized afterwards.
 */
const removeHandlersAndStyles = (markup: string) =>
  markup.replace(tagPattern, (tag) =>
    tag.replace(attributePattern, (attribute, name: string) => (/^(style$|on)/i.test(name) ? '' : attribute)),
  );

/** Parses markup in an inert document, so that nothing runs or loads before it's sanitized. */
function parse(markup: string): HTMLElement {
  const container = document.createElement('template').content.ownerDocument.createElement('div');
  container.innerHTML = removeHandlersAndStyles(markup);
  return container;
}

function cleanLinks(container: ParentNode): void {
  for (const link of container.querySelectorAll<HTMLElement>('[href]')) {
    const address = linkAddress(link.getAttribute('href'));
    if (address) link.setAttribute('href', address);
    else link.removeAttribute('href');
  }
}

/** Replaces images and recordings with links if the page may not load them. */
function cleanMedia(container: ParentNode, hosts: readonly string[] | undefined): void {
  for (const media of container.querySelectorAll<HTMLImageElement | HTMLMediaElement>('img, audio, video')) {
    const source = media.getAttribute('src');
    if (contentAddress(source, hosts)) continue;
    const address = linkAddress(source);
    const text = media.getAttribute('alt') || media.getAttribute('title') || address;
    if (!text) media.remove();
    else if (!address || media.closest('a')) media.replaceWith(text);
    else {
      const link = media.ownerDocument.createElement('a');
      link.href = address;
      link.textContent = text;
      media.replaceWith(link);
    }
  }
}

/**
 * Returns sanitized nodes for a message's markup: without scripts, event handlers, styles and input fields. Links can
 * only lead to other sites, phone numbers and email addresses. `hosts` is the same as for `contentAddress`.
 */
export function cleanMarkup(markup: string, hosts?: readonly string[]): DocumentFragment {
  const container = parse(markup);
  purify.sanitize(container, {
    IN_PLACE: true,
    USE_PROFILES: { html: true },
    FORBID_TAGS: forbiddenTags,
    FORBID_ATTR: forbiddenAttributes,
  });
  cleanLinks(container);
  cleanMedia(container, hosts);
  const fragment = document.createDocumentFragment();
  fragment.append(...container.childNodes);
  return fragment;
}

/** Returns a sanitized element for SVG markup from the host. */
export function cleanDrawing(markup: string): SVGElement | undefined {
  const container = parse(markup);
  purify.sanitize(container, {
    IN_PLACE: true,
    USE_PROFILES: { svg: true, svgFilters: true },
    // Allows the parsed container itself.
    ADD_TAGS: ['div'],
    FORBID_ATTR: ['style'],
  });
  return container.querySelector('svg') ?? undefined;
}
