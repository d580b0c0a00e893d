export interface BandSide {
  readonly length: number;
  readonly isVisible: boolean;
}

/** The dash pattern of a stroke around a band that draws only some of its sides, which come in the order of the stroke. */
export function getBorderDashes(sides: readonly BandSide[]): string {
  const runs = [0];
  let isDrawing = true;
  for (const { length, isVisible } of sides) {
    if (isVisible !== isDrawing) runs.push(0);
    isDrawing = isVisible;
    runs[runs.length - 1] = (runs.at(-1) ?? 0) + length;
  }
  return runs.join(',');
}
