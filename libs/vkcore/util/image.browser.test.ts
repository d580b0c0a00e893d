/*
 * Checks resizing with real pictures, which needs a browser's canvas and image decoder.
 */
import { expect, test } from 'vitest';
import { resizeImage } from './image.ts';

async function draw(width: number, height: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')?.fillRect(0, 0, width, height);
  return canvas.convertToBlob({ type: 'image/jpeg' });
}

test('scales large pictures down and keeps their proportions', async () => {
  const scaled = await resizeImage(await draw(800, 1600), 400, 400);
  const { width, height } = await createImageBitmap(scaled);
  // The tighter limit wins: 400/1600 is 0.25, so 800 by 1600 becomes 200 by 400.
  expect([scaled.type, width, height]).toEqual(['image/png', 200, 400]);
  const narrow = await draw(399, 2000);
  // A width of 399 is below the minimum, so the same Blob comes back despite its height.
  expect(await resizeImage(narrow, 400, 400)).toBe(narrow);
  await expect(resizeImage(new Blob(['no picture']), 400, 400)).rejects.toThrow();
});
