/**
 * Calls back when an element is hidden, together with its size. Ignores removed elements, which may be about to be
 * inserted again. Returns a function that stops this.
 */
export function onHidden(element: Element, callback: () => void): () => void {
  const observer = new ResizeObserver(() => {
    if (element.isConnected && !element.checkVisibility()) callback();
  });
  observer.observe(element);
  return () => observer.disconnect();
}
