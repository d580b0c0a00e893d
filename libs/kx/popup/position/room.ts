/** Extent along one axis of the page. */
export interface Span {
  readonly start: number;
  readonly end: number;
}

/** Returns the size to which a popup can grow without changing to another side of its target. */
export function availableRoom(popup: Span, target: Span, area: Span, isVertical: boolean): number {
  if (popup.start < target.start) {
    if (popup.end <= target.start) return target.start - area.start;
    return (popup.end <= target.end ? Math.min(target.end, area.end) : area.end) - area.start;
  }
  if (popup.start === target.start) {
    const isRoomierBefore = target.start - area.start > area.end - target.end;
    return !isVertical && isRoomierBefore ? target.end - area.start : area.end - target.start;
  }
  if (popup.start < target.end) return (popup.end <= target.end ? target.end : area.end) - target.start;
  return area.end - target.end;
}
