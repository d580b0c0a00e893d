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

/** Adds the host of a link to its text, unless the text already shows it. Disables links that don't lead to the web. */
function showHost(link: Element): void {
  const host = hostOf(link.getAttribute('href'));
  if (!host) link.removeAttribute('href');
  else if (hostOf(link.textContent) !== host) link.append(` (${host})`);
}

/**
 * Replaces images with their description, unless the markup itself contains the image data. Fetching an image would
 * tell the sender who reads the text, and when.
 */
function removeRemotePicture(picture: Element): void {
  if (/^data:image\/(png|jpeg|gif|webp);/i.test(picture.getAttribute('src') ?? '')) return;
  picture.replaceWith(picture.getAttribute('alt') ?? '');
}

/** Removes attributes with binding expressions, since only the app's own views may contain them. */
function dropBindings(element: Element): void {
  for (const { name, value } of [...element.attributes]) if (/\[\[|\{\{/.test(value)) element.removeAttribute(name);
}

/**
 * Sanitizes markup that other people have written, such as notes, emails and attachments, for `kx-bind-dom`. The result
 * can't look like a part of the app, and can't load anything.
 * The surrounding block needs the class "vkm-rich-text", and `openTappedLink` as its click listener.
 */
export function richText(markup: unknown): { readonly view: readonly Node[] } {
  if (!markup) return { view: [] };
  const { content } = document.createElement('template');
  content.append(...cleanMarkup(toReadableMarkup(String(markup))));
  for (const element of content.querySelectorAll('*')) dropBindings(element);
  for (const link of content.querySelectorAll('a')) showHost(link);
  for (const picture of content.querySelectorAll('img')) removeRemotePicture(picture);
  return { view: [...content.childNodes] };
}

/** Returns only the text of markup. */
export const textOf = (markup: unknown): string =>
  richText(markup)
    .view.map(({ textContent }) => textContent?.trim())
    .filter(Boolean)
    .join(' ');

/** Returns a field's value as plain text, for names and titles. Notes contain markup. */
export function plainTextOf({ value, displayType }: LayoutField): unknown {
  const content = unwrap(value);
  return unwrap(displayType) === 'attachment' ? textOf(content) : content;
}

/** Returns the name of a card: its first line, or otherwise its text for screen readers. */
export const titleOf = ({ primaryItem, ariaLabel }: CardItem): string =>
  String((primaryItem && plainTextOf(primaryItem)) || unwrap(ariaLabel) || '');

/** Opens a tapped link outside the app. Otherwise, the linked page would replace the app. */
export function openTappedLink(event: Event): void {
  const link = event.target instanceof Element ? event.target.closest('a[href]') : null;
  if (!link) return;
  consumeTap(event);
  openWebLink(link.getAttribute('href'));
}
