const bandCount = 16;
const barWidth = 2;
const barDistance = 8;

/** Returns how far each bar extends above and below the center line. The lowest frequencies are in the middle. */
export function barHeights(frequencies: ArrayLike<number>, canvasHeight: number): readonly number[] {
  const values = Array.from(frequencies);
  const width = values.length / bandCount;
  const heights = Array.from({ length: bandCount }, (_, band) => {
    const bandValues = values.slice(band * width, (band + 1) * width);
    const level = bandValues.reduce((sum, value) => sum + value ** 2, 0) / (bandValues.length || 1);
    return Math.ceil((level * canvasHeight) / 255 / 2) + 1;
  });
  return [...heights.toReversed(), ...heights.slice(1)];
}

/** Draws the loudness of the user's voice as a row of bars. */
export function drawVisualizer(frequencies: ArrayLike<number>, canvas: HTMLCanvasElement, color = '#000'): void {
  const context = canvas.getContext('2d');
  if (!context) return;
  const middle = Math.floor(canvas.height / 2);
  context.fillStyle = color;
  context.clearRect(0, 0, canvas.width, canvas.height);
  for (const [index, height] of barHeights(frequencies, canvas.height).entries()) {
    context.fillRect(barDistance * index, middle - height, barWidth, 2 * height);
  }
}
