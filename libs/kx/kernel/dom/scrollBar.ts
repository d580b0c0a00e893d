import { AgentUtils } from '../agent.ts';
import { getReadingDirection } from './readingDirection.ts';

let width: number | undefined;

/** Returns the width of the browser's scroll bars, in pixels. 0 if they overlay the content, as on phones. */
export function getScrollBarWidth(): number {
  if (width !== undefined) return width;
  const probe = document.createElement('div');
  Object.assign(probe.style, { position: 'absolute', visibility: 'hidden', width: '100px', overflow: 'scroll' });
  document.body.append(probe);
  width = probe.offsetWidth - probe.clientWidth;
  probe.remove();
  return width;
}

export interface ScrollBarLayout {
  readonly box: Pick<DOMRect, 'left' | 'right' | 'bottom'>;
  /** Width of the vertical scroll bar and height of the horizontal one, in pixels. */
  readonly verticalBarWidth: number;
  readonly horizontalBarHeight: number;
  readonly direction: 'ltr' | 'rtl';
  readonly isRoot: boolean;
  readonly isSafari: boolean;
}

/**
 * Whether a point of an element is on its scroll bars. In right-to-left pages, vertical bars are on the left, except
 * for the window's own bar in most browsers.
 */
export function isOnScrollBar(x: number, y: number, layout: ScrollBarLayout): boolean {
  const { box, verticalBarWidth, horizontalBarHeight } = layout;
  if (horizontalBarHeight > 0 && y > box.bottom - horizontalBarHeight) return true;
  if (verticalBarWidth === 0) return false;
  const isAtRight = layout.direction === 'ltr' || (layout.isRoot && !layout.isSafari);
  return isAtRight ? x > box.right - verticalBarWidth : x < box.left + verticalBarWidth;
}

/**
 * Measures the scroll bars of an element. Elements that only clip their content have none, and neither do elements
 * without a box.
 */
function measureBars(element: Element): Pick<ScrollBarLayout, 'box' | 'verticalBarWidth' | 'horizontalBarHeight'> {
  const { clientWidth, clientHeight } = element;
  if (element === document.documentElement) {
    const box = { left: 0, right: innerWidth, bottom: innerHeight };
    return { box, verticalBarWidth: innerWidth - clientWidth, horizontalBarHeight: innerHeight - clientHeight };
  }
  const box = element.getBoundingClientRect();
  if (!(element instanceof HTMLElement) || clientWidth === 0)
    return { box, verticalBarWidth: 0, horizontalBarHeight: 0 };
  const style = getComputedStyle(element);
  const getBarSize = (outside: number, inside: number, ...borders: readonly string[]) =>
    // Sizes are rounded, but the widths of borders can be fractions of a pixel.
    Math.max(0, Math.floor(outside - inside - borders.reduce((sum, border) => sum + Number.parseFloat(border), 0)));
  return {
    box,
    verticalBarWidth: getBarSize(element.offsetWidth, clientWidth, style.borderLeftWidth, style.borderRightWidth),
    horizontalBarHeight: getBarSize(element.offsetHeight, clientHeight, style.borderTopWidth, style.borderBottomWidth),
  };
}

/** Whether a pointer event is on a scroll bar of the browser, not on the page. */
export function isChromeEvent(event: Event): boolean {
  const { target } = event;
  if (!(event instanceof MouseEvent && target instanceof Element)) return false;
  const { BROWSER, ENGINE, OS } = AgentUtils;
  const { browser, engine, os } = AgentUtils.getAgentInfo();
  if (os === OS.ANDROID || os === OS.IOS) return false;
  const isKnown = engine === ENGINE.GECKO || engine === ENGINE.WEBKIT || engine === ENGINE.BLINK;
  if (!isKnown && browser !== BROWSER.IE) return false;
  return isOnScrollBar(event.clientX, event.clientY, {
    ...measureBars(target),
    direction: getReadingDirection(),
    isRoot: target === document.documentElement,
    isSafari: browser === BROWSER.SAFARI,
  });
}

/** Returns the `scrollLeft` for a distance from the start of a row. In right-to-left pages, it counts down from 0. */
export function calculateScrollLeft(distance: number): number {
  return getReadingDirection() === 'rtl' ? 0 - distance : distance;
}
