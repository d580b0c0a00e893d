import { cleanMarkup } from 'kxs/kxcleanmarkup';
import { takeTap } from './elementEvents.ts';
import { openWebLink } from './externalLinks.ts';

/** Markup of a record, cleaned, as `kx-bind-dom` takes it. The block around it listens with `openTappedLink`. */
export const richText = (markup: unknown): { readonly view: readonly Node[] } => ({
  view: markup ? cleanMarkup(String(markup)) : [],
});

/** A link in a note would otherwise put its page in the app's place. */
export function openTappedLink(event: Event): void {
  const link = event.target instanceof Element ? event.target.closest('a[href], area[href]') : null;
  if (!link) return;
  takeTap(event);
  openWebLink(link.getAttribute('href'));
}
