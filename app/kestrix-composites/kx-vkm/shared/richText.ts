import { cleanMarkup } from 'kxs/kxcleanmarkup';
import { unwrap } from 'kxs/kxobservable';
import type { LayoutField } from '../../../layout/layoutField.ts';
import type { CardItem } from '../card/cardTypes.ts';
import { consumeTap } from './elementEvents.ts';
import { openWebLink, toWebLink } from './externalLinks.ts';
import { toReadableMarkup } from './plainMarkup.ts';

const hostOf = (address: string | null): string | undefined => {
  const link = toWebLink(address);
  return link && /^https?:/i.test(link) && URL.canParse(link) ? new URL(link).host : undefined;
};

/** A link says where it leads, unless its text does. */
function nameHost(link: Element): void {
  const host = hostOf(link.getAttribute('href'));
  if (!host) link.removeAttribute('href');
  else if (hostOf(link.textContent) !== host) link.append(` (${host})`);
}

/** A picture that would be fetched tells its sender who reads, and when. */
function keepOwnPicture(picture: Element): void {
  if (/^data:image\/(png|jpeg|gif|webp);/i.test(picture.getAttribute('src') ?? '')) return;
  picture.replaceWith(picture.getAttribute('alt') ?? '');
}

/** Attributes of a view may hold bindings, which are for the app's own views. */
function dropBindings(element: Element): void {
  for (const { name, value } of [...element.attributes]) if (/\[\[|\{\{/.test(value)) element.removeAttribute(name);
}

/**
 * Markup that others have written, as `kx-bind-dom` takes it: notes, mails, attachments. It can neither look like a part of
 * the app nor load anything. The block around it has the class "vkm-rich-text" and listens with `openTappedLink`.
 */
export function richText(markup: unknown): { readonly view: readonly Node[] } {
  if (!markup) return { view: [] };
  const { content } = document.createElement('template');
  content.append(...cleanMarkup(toReadableMarkup(String(markup))));
  for (const element of content.querySelectorAll('*')) dropBindings(element);
  for (const link of content.querySelectorAll('a')) nameHost(link);
  for (const picture of content.querySelectorAll('img')) keepOwnPicture(picture);
  return { view: [...content.childNodes] };
}

/** The words of markup alone. */
export const textOf = (markup: unknown): string =>
  richText(markup)
    .view.map(({ textContent }) => textContent?.trim())
    .filter(Boolean)
    .join(' ');

/** What a field says in words alone, for names and titles: notes are markup. */
export function wordsOf({ value, displayType }: LayoutField): unknown {
  const shown = unwrap(value);
  return unwrap(displayType) === 'attachment' ? textOf(shown) : shown;
}

/** What a card is called: its first line, or else what it tells screen readers. */
export const titleOf = ({ primaryItem, ariaLabel }: CardItem): string =>
  String((primaryItem && wordsOf(primaryItem)) || unwrap(ariaLabel) || '');

/** A link in a note would otherwise put its page in the app's place. */
export function openTappedLink(event: Event): void {
  const link = event.target instanceof Element ? event.target.closest('a[href]') : null;
  if (!link) return;
  consumeTap(event);
  openWebLink(link.getAttribute('href'));
}
