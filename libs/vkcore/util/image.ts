const minimumSize = 400;

/** Returns the size at which to store a picture. Undefined if its width or height is already small. */
export function fitSize(
  { width, height }: { readonly width: number; readonly height: number },
  maxHeight: number,
  maxWidth: number,
): { readonly width: number; readonly height: number } | undefined {
  if (width < minimumSize || height < minimumSize) return undefined;
  const scale = Math.min(maxWidth / width, maxHeight / height);
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}

/** Scales a large picture down and converts it to PNG. Rejects if the picture can't be decoded. */
export async function resizeImage(picture: Blob, maxHeight: number, maxWidth: number): Promise<Blob> {
  const bitmap = await createImageBitmap(picture);
  try {
    const size = fitSize(bitmap, maxHeight, maxWidth);
    if (!size) return picture;
    const canvas = new OffscreenCanvas(size.width, size.height);
    canvas.getContext('2d')?.drawImage(bitmap, 0, 0, size.width, size.height);
    return await canvas.convertToBlob({ type: 'image/png' });
  } finally {
    bitmap.close();
  }
}
