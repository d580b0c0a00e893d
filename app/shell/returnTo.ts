/** Time in milliseconds for a page to get long enough for the user's previous position. */
const maxScrollTime = 3000;

/** Scrolls to the user's previous position. Retries while content is loading, and stops if the user scrolls. */
export function returnTo(page: Element, offset: number, signal: AbortSignal): void {
  if (offset === 0) return;
  const deadline = performance.now() + maxScrollTime;
  let hasUserActed = false;
  const stop = () => {
    hasUserActed = true;
  };
  for (const type of ['pointerdown', 'wheel', 'keydown']) {
    page.addEventListener(type, stop, { once: true, passive: true, signal });
  }
  const step = () => {
    if (hasUserActed || signal.aborted || performance.now() > deadline) return;
    page.scrollTop = offset;
    if (Math.abs(page.scrollTop - offset) > 1) requestAnimationFrame(step);
  };
  step();
}
