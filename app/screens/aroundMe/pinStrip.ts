import { Context } from 'kxs/kxcontext';

/** In right-to-left layouts, browsers use negative offsets. */
const offsetOf = (strip: Element) => Math.abs(strip.scrollLeft);

/** Distance from the start of one card to the start of the next, in pixels. */
function stepOf({ firstElementChild: first, lastElementChild: last, childElementCount: count }: Element): number {
  if (!first || !last || count < 2) return 0;
  return Math.abs(last.getBoundingClientRect().left - first.getBoundingClientRect().left) / (count - 1);
}

export const findStrip = (page: HTMLElement | undefined) => page?.querySelector('.around-me-strip');

/** Returns the index of the card that the strip is scrolled to. */
export function readStrip(strip: Element): number {
  const step = stepOf(strip);
  return step > 0 ? Math.round(offsetOf(strip) / step) : 0;
}

/** Waits until the strip's cards are in the page, and scrolls to one of them. */
export async function placeStrip(page: HTMLElement, index: number): Promise<void> {
  await Context.getContext(page).getBusyContext().whenReady();
  const strip = findStrip(page);
  if (!strip) return;
  const sign = strip.matches(':dir(rtl)') ? -1 : 1;
  strip.scrollTo({ left: sign * index * stepOf(strip), behavior: 'instant' });
}
