/*
 * Calculates how large a popup may become where it was last placed. The area and the boxes of
 * popup and target are turned into spans, one axis at a time, and `availableRoom` gets the result
 * of each axis from them.
 */
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { measureArea } from './measure.ts';
import { availableRoom, type Span } from './room.ts';
import type { Box, EnginePosition, PositionFeedback } from './types.ts';

const horizontalSpan = ({ left, width }: Box): Span => ({ start: left, end: left + width });
const verticalSpan = ({ top, height }: Box): Span => ({ start: top, end: top + height });

/** Returns the maximum size of a popup at its last position. */
export function calcAvailablePopupSize(
  _position: EnginePosition | null | undefined,
  { element, target }: PositionFeedback,
  within?: Element,
): { readonly width: number; readonly height: number } {
  const area = measureArea(within);
  const isRtl = getReadingDirection() === 'rtl';
  // The vertical scroll bar is taken off the left in right-to-left pages, otherwise off the right.
  // An area from 0 to 1000 with a bar of 15 becomes 15 to 1000 or 0 to 985.
  const scrollBars = { start: isRtl ? area.verticalBar : 0, end: isRtl ? 0 : area.verticalBar };
  const [horizontalArea, verticalArea] = [horizontalSpan(area), verticalSpan(area)];
  return {
    width: availableRoom(
      horizontalSpan(element),
      horizontalSpan(target),
      { start: horizontalArea.start + scrollBars.start, end: horizontalArea.end - scrollBars.end },
      false,
    ),
    height: availableRoom(
      verticalSpan(element),
      verticalSpan(target),
      { ...verticalArea, end: verticalArea.end - area.horizontalBar },
      true,
    ),
  };
}
