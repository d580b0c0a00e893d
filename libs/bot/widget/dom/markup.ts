import purify from 'dompurify';
import { contentAddress, linkAddress } from './addresses.ts';

/** What has no place in a message: it would restyle the page, ask for secrets, or load by itself. */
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
/** The page's classes could lay a message over everything, and a label could press the page's own buttons. */
const forbiddenAttributes = ['style', 'class', 'id', 'name', 'for', 'srcset', 'poster', 'background'];

const tags = /<[a-z](?:"[^"]*"|'[^']*'|[^'"<>])*>/gi;
// With "\s+", a long row of blanks in a tag would block the page for seconds.
const attributes = /\s([^\s"'<>/=]+)(?:\s*=\s*(?:"[^"]*"|'[^']*'|[^\s"'<>=]+))?/g;

/**
 * Leaves out handlers and styles, which browsers report as breaches of the content policy even where they have no effect.
 * This cleans nothing: what it misses is reported, and taken out afterwards.
 */
const withoutReported = (markup: string) =>
  markup.replace(tags, (tag) =>
    tag.replace(attributes, (attribute, name: string) => (/^(style$|on)/i.test(name) ? '' : attribute)),
  );

/** In a document without a page, nothing runs or loads before it is cleaned. */
function parse(markup: string): HTMLElement {
  const holder = document.createElement('template').content.ownerDocument.createElement('div');
  holder.innerHTML = withoutReported(markup);
  return holder;
}

function cleanLinks(holder: ParentNode): void {
  for (const link of holder.querySelectorAll<HTMLElement>('[href]')) {
    const address = linkAddress(link.getAttribute('href'));
    if (address) link.setAttribute('href', address);
    else link.removeAttribute('href');
  }
}

/** Puts links in the place of pictures and recordings that the page may not load. */
function cleanMedia(holder: ParentNode, hosts: readonly string[] | undefined): void {
  for (const media of holder.querySelectorAll<HTMLImageElement | HTMLMediaElement>('img, audio, video')) {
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
 * Returns markup from a message as nodes that may enter the page: without scripts, handlers, styles and fields, and with
 * links that lead to other sites, telephones and mailboxes only. `hosts` as in `contentAddress`.
 */
export function cleanMarkup(markup: string, hosts?: readonly string[]): DocumentFragment {
  const holder = parse(markup);
  purify.sanitize(holder, {
    IN_PLACE: true,
    USE_PROFILES: { html: true },
    FORBID_TAGS: forbiddenTags,
    FORBID_ATTR: forbiddenAttributes,
  });
  cleanLinks(holder);
  cleanMedia(holder, hosts);
  const fragment = document.createDocumentFragment();
  fragment.append(...holder.childNodes);
  return fragment;
}

/** Returns a drawing that the host gives as markup. */
export function cleanDrawing(markup: string): SVGElement | undefined {
  const holder = parse(markup);
  purify.sanitize(holder, {
    IN_PLACE: true,
    USE_PROFILES: { svg: true, svgFilters: true },
    // The holder itself.
    ADD_TAGS: ['div'],
    FORBID_ATTR: ['style'],
  });
  return holder.querySelector('svg') ?? undefined;
}
