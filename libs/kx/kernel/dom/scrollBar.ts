import { AgentUtils } from '../agent.ts';
import { getReadingDirection } from './readingDirection.ts';

let width: number | undefined;

/** The width of the browser's scroll bars, in pixels: 0 where they lie over the content, as on phones. */
export function getScrollBarWidth(): number {
  if (width !== undefined) return width;
  const probe = document.createElement('div');
  Object.assign(probe.style, { position: 'absolute', visibility: 'hidden', width: '100px', overflow: 'scroll' });
  document.body.append(probe);
  width = probe.offsetWidth - probe.clientWidth;
  probe.remove();
  return width;
}

export interface ScrollBarPlace {
  readonly box: Pick<DOMRect, 'left' | 'right' | 'bottom'>;
  readonly barWidth: number;
  readonly direction: 'ltr' | 'rtl';
  readonly isRoot: boolean;
  readonly isSafari: boolean;
  readonly clipsAcross: boolean;
  readonly clipsDown: boolean;
}

/** Whether a point of an element lies on its scroll bars. In right-to-left pages these stand on either side. */
export function isOnScrollBar(x: number, y: number, place: ScrollBarPlace): boolean {
  const { box, barWidth, isRoot } = place;
  const isAtRight = x > box.right - barWidth;
  if (y > box.bottom - barWidth && (isRoot || place.clipsDown)) return true;
  if (place.direction === 'ltr') return isAtRight && (isRoot || place.clipsAcross);
  return (isAtRight && isRoot && !place.isSafari) || (x < box.left + barWidth && place.clipsAcross);
}

/** Whether a pointer event hit a scroll bar of the browser and not the page. */
export function isChromeEvent(event: Event): boolean {
  const { target } = event;
  if (!(event instanceof MouseEvent && target instanceof Element)) return false;
  const { BROWSER, ENGINE, OS } = AgentUtils;
  const { browser, engine, os } = AgentUtils.getAgentInfo();
  if (os === OS.ANDROID || os === OS.IOS) return false;
  const isKnown = engine === ENGINE.GECKO || engine === ENGINE.WEBKIT || engine === ENGINE.BLINK;
  if (!isKnown && browser !== BROWSER.IE) return false;
  const barWidth = getScrollBarWidth();
  if (barWidth === 0) return false;
  const { overflowX, overflowY } = getComputedStyle(target);
  return isOnScrollBar(event.clientX, event.clientY, {
    box: target.getBoundingClientRect(),
    barWidth,
    direction: getReadingDirection(),
    isRoot: target === document.documentElement,
    isSafari: browser === BROWSER.SAFARI,
    clipsAcross: overflowX !== 'visible',
    clipsDown: overflowY !== 'visible',
  });
}

/** The `scrollLeft` for a distance from the start of a row. Right-to-left rows count theirs down from 0. */
export function calculateScrollLeft(distance: number): number {
  return getReadingDirection() === 'rtl' ? 0 - distance : distance;
}
