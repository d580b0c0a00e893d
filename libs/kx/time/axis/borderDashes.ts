export interface BandSide {
  readonly length: number;
  readonly isVisible: boolean;
}

/**
 * Returns the dash pattern for the border of a band with only some visible sides. The sides must be in the order in
 * which the border is drawn.
 */
export function getBorderDashes(sides: readonly BandSide[]): string {
  const dashLengths = [0];
  let isDrawing = true;
  for (const { length, isVisible } of sides) {
    if (isVisible !== isDrawing) dashLengths.push(0);
    isDrawing = isVisible;
    dashLengths[dashLengths.length - 1] = (dashLengths.at(-1) ?? 0) + length;
  }
  return dashLengths.join(',');
}
