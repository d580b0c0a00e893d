/**
 * Calls back once the user sees what is drawn now, unless the function that it returns was called before. Effects come
 * sooner where a component is drawn several times before a frame.
 */
export function afterPaint(callback: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const frame = requestAnimationFrame(() => {
    timer = setTimeout(callback);
  });
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}
