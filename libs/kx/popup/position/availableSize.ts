import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { measureArea } from './measure.ts';
import { availableRoom, type Span } from './room.ts';
import type { Box, EnginePosition, PositionFeedback } from './types.ts';

const across = ({ left, width }: Box): Span => ({ start: left, end: left + width });
const down = ({ top, height }: Box): Span => ({ start: top, end: top + height });

/** Returns the maximum size of a popup at its last position. */
export function calcAvailablePopupSize(
  _position: EnginePosition | null | undefined,
  { element, target }: PositionFeedback,
  within?: Element,
): { readonly width: number; readonly height: number } {
  const area = measureArea(within);
  const isRtl = getReadingDirection() === 'rtl';
  const bars = { start: isRtl ? area.verticalBar : 0, end: isRtl ? 0 : area.verticalBar };
  const [left, top] = [across(area), down(area)];
  return {
    width: availableRoom(
      across(element),
      across(target),
      { start: left.start + bars.start, end: left.end - bars.end },
      false,
    ),
    height: availableRoom(down(element), down(target), { ...top, end: top.end - area.horizontalBar }, true),
  };
}
