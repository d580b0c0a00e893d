import { getCSSLengthAsInt } from '../../kernel/dom/cssLength.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import { calcAvailablePopupSize } from '../../popup/position/availableSize.ts';
import { measureWindow } from '../../popup/position/measure.ts';
import { position } from '../../popup/position/position.ts';
import { normalizeHorizontalAlignment } from '../../popup/position/readingDirection.ts';
import type { EnginePosition, PositionFeedback } from '../../popup/position/types.ts';
import { isAligningPositionClipped } from '../../popup/position/viewport.ts';

const gapVariable = '--kx-private-core-global-dropdown-offset';
/** Gives the list its full height, however few rows it has. */
const fullHeightClass = 'kx-listbox-full-height';
const aboveClass = 'kx-listbox-drop-above';

export interface ListPlace {
  /** The field's element. The list is at least as wide. */
  readonly component: HTMLElement;
  /** Element that the list is placed beside. */
  readonly field: HTMLElement;
}

/**
 * Places a list below its field, or above if there is more room. The side doesn't depend on the number of rows, so that
 * the list doesn't jump while the user is typing. An open list changes sides only if it no longer fits where it is.
 * Returns false if the field isn't visible any more.
 */
export function placeBeside(list: HTMLElement, { component, field }: ListPlace): boolean {
  const [offset] = ThemeUtils.getCachedCSSVarValues([gapVariable]);
  const gap = getCSSLengthAsInt(offset);
  const align = (place: EnginePosition) =>
    normalizeHorizontalAlignment({ ...place, of: field }, getReadingDirection() === 'rtl');
  list.style.minWidth = `${component.offsetWidth}px`;
  list.classList.add(fullHeightClass);
  const belowField = align({ my: `start top+${gap}`, at: 'start bottom', collision: 'flip' });
  const aboveField = align({ my: `start bottom-${gap}`, at: 'start top', collision: 'flip' });
  const feedback = measure(list, list.classList.contains(aboveClass) ? aboveField : belowField);
  list.classList.remove(fullHeightClass);
  if (!feedback || isAligningPositionClipped(feedback)) return false;
  const availableSize = calcAvailablePopupSize(belowField, feedback);
  list.style.maxWidth = `${availableSize.width}px`;
  list.style.setProperty('--kx-listbox-room', `${availableSize.height}px`);
  const isAbove = feedback.vertical === 'bottom';
  for (const { classList } of [component, list]) classList.toggle(aboveClass, isAbove);
  position(list, { ...(isAbove ? aboveField : belowField), collision: 'flip none' });
  return true;
}

/** Fills the visible part of the window, which is smaller while a phone's keyboard is open. */
export function placeOverScreen(list: HTMLElement): void {
  const { top, height } = measureWindow();
  Object.assign(list.style, {
    // Removes values that are left from an earlier position.
    left: '',
    right: '',
    bottom: '',
    top: `${top - window.scrollY}px`,
    height: `${height}px`,
  });
  list.style.setProperty('--kx-listbox-cut-off', `${heightBeyondParent()}px`);
}

export function resetSide(list: HTMLElement, { component }: ListPlace): void {
  for (const { classList } of [component, list]) classList.remove(aboveClass);
}

/** Returns by how many pixels this page is taller than the window of the page that embeds it. */
function heightBeyondParent(): number {
  if (window.parent === window) return 0;
  try {
    return Math.max(0, innerHeight - window.parent.innerHeight);
  } catch {
    // Windows of other origins can't be read.
    return 0;
  }
}

function measure(list: HTMLElement, place: EnginePosition): PositionFeedback | undefined {
  let result: PositionFeedback | undefined;
  position(list, {
    ...place,
    using: (_place, feedback) => {
      result = feedback;
    },
  });
  return result;
}
