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
/** Gives the list the height that it has with many rows. */
const fullHeightClass = 'kx-listbox-full-height';
const aboveClass = 'kx-listbox-drop-above';

export interface ListPlace {
  /** The field's element, as wide as the list is at least. */
  readonly component: HTMLElement;
  /** What the list stands beside. */
  readonly field: HTMLElement;
}

/**
 * Places a list below its field, or above where there is more room. Which of both does not depend on the rows on show, so
 * that the list stays on its side while the user types. False when the field can no longer be seen.
 */
export function placeBeside(list: HTMLElement, { component, field }: ListPlace): boolean {
  const [offset] = ThemeUtils.getCachedCSSVarValues([gapVariable]);
  const gap = getCSSLengthAsInt(offset);
  const align = (place: EnginePosition) =>
    normalizeHorizontalAlignment({ ...place, of: field }, getReadingDirection() === 'rtl');
  list.style.minWidth = `${component.offsetWidth}px`;
  list.classList.add(fullHeightClass);
  const wanted = align({ my: `start top+${gap}`, at: 'start bottom', collision: 'flip' });
  const feedback = measure(list, wanted);
  list.classList.remove(fullHeightClass);
  if (!feedback || isAligningPositionClipped(feedback)) return false;
  const room = calcAvailablePopupSize(wanted, feedback);
  list.style.maxWidth = `${room.width}px`;
  list.style.setProperty('--kx-listbox-room', `${room.height}px`);
  const isAbove = feedback.vertical === 'bottom';
  for (const { classList } of [component, list]) classList.toggle(aboveClass, isAbove);
  position(list, {
    ...(isAbove ? align({ my: `start bottom-${gap}`, at: 'start top' }) : wanted),
    collision: 'flip none',
  });
  return true;
}

/** Fills what can be seen of the window, which the keyboard of a phone makes smaller. */
export function placeOverScreen(list: HTMLElement): void {
  const { top, height } = measureWindow();
  Object.assign(list.style, {
    // Popups that were closed have other values there.
    left: '',
    right: '',
    bottom: '',
    top: `${top - window.scrollY}px`,
    height: `${height}px`,
  });
  list.style.setProperty('--kx-listbox-cut-off', `${heightBeyondFrame()}px`);
}

export function forgetSide(list: HTMLElement, { component }: ListPlace): void {
  for (const { classList } of [component, list]) classList.remove(aboveClass);
}

/** How much of the page is cut off by the window of the page around it. */
function heightBeyondFrame(): number {
  if (window.parent === window) return 0;
  try {
    return Math.max(0, innerHeight - window.parent.innerHeight);
  } catch {
    // A page from elsewhere does not tell.
    return 0;
  }
}

function measure(list: HTMLElement, place: EnginePosition): PositionFeedback | undefined {
  let found: PositionFeedback | undefined;
  position(list, {
    ...place,
    using: (_place, feedback) => {
      found = feedback;
    },
  });
  return found;
}
