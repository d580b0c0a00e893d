/**
 * Calls back after the browser has painted the current changes. Returns a function that cancels this. An effect isn't
 * sufficient, since it can run earlier if a component is rendered several times in a frame.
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
