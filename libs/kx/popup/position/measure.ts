import { getCSSLengthAsFloat } from '../../kernel/dom/cssLength.ts';
import { getScrollBarWidth } from '../../kernel/dom/scrollBar.ts';
import type { Area, PopupSize } from './place.ts';
import type { Box, EnginePosition, PageEvent } from './types.ts';

/** Returns the visible part of the page, without the part that the on-screen keyboard covers. */
export function measureWindow(): Box {
  const { clientWidth, clientHeight } = document.documentElement;
  const view = window.visualViewport;
  // Popups must stay in place when the user zooms in with two fingers.
  if (!view || Math.abs(view.scale - 1) > 0.01) {
    return { left: window.scrollX, top: window.scrollY, width: clientWidth, height: clientHeight };
  }
  return { left: view.pageLeft, top: view.pageTop, width: clientWidth, height: view.height };
}

/** Returns the position and size of an element in pixels of the page. */
export function measureElement(element: Element): Box {
  return toPageBox(element.getBoundingClientRect());
}

/** Converts pixels of the window to pixels of the page. */
export function toPageBox({ left, top, width, height }: DOMRect): Box {
  return { left: left + window.scrollX, top: top + window.scrollY, width, height };
}

export function isPageEvent(value: unknown): value is PageEvent {
  return typeof value === 'object' && value !== null && 'pageX' in value && typeof value.pageX === 'number';
}

export function measureTarget(target: Exclude<NonNullable<EnginePosition['of']>, string>): Box | undefined {
  if (target === window) return measureWindow();
  if (target instanceof Document) {
    const { scrollWidth: width, scrollHeight: height } = target.documentElement;
    return { left: 0, top: 0, width, height };
  }
  if (isPageEvent(target)) return { left: target.pageX, top: target.pageY, width: 0, height: 0 };
  return target instanceof Element ? measureElement(target) : undefined;
}

/** Returns the widths of an element's visible scroll bars, or 0. */
export function measureBars(element: Element): { readonly vertical: number; readonly horizontal: number } {
  const { overflowX, overflowY } = getComputedStyle(element);
  const { clientWidth, clientHeight, scrollWidth, scrollHeight } = element;
  const hasBar = (overflow: string, isTooLong: boolean) => overflow === 'scroll' || (overflow === 'auto' && isTooLong);
  return {
    vertical: hasBar(overflowY, scrollHeight > clientHeight) ? getScrollBarWidth() : 0,
    horizontal: hasBar(overflowX, scrollWidth > clientWidth) ? getScrollBarWidth() : 0,
  };
}

export function measureArea(within?: Element): Area {
  if (!within) return { ...measureWindow(), scrollLeft: 0, scrollTop: 0, verticalBar: 0, horizontalBar: 0 };
  const { vertical: verticalBar, horizontal: horizontalBar } = measureBars(within);
  const { scrollLeft, scrollTop } = within;
  return { ...measureElement(within), scrollLeft, scrollTop, verticalBar, horizontalBar };
}

export function measurePopup(popup: HTMLElement): PopupSize {
  const { marginLeft, marginTop, marginRight, marginBottom } = getComputedStyle(popup);
  const margin = getCSSLengthAsFloat;
  return {
    width: popup.offsetWidth,
    height: popup.offsetHeight,
    margins: {
      left: margin(marginLeft),
      top: margin(marginTop),
      right: margin(marginRight),
      bottom: margin(marginBottom),
    },
  };
}
