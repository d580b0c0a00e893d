/** Milliseconds in which a page gets long enough for the place where the user left it. */
const patience = 3000;

/** Scrolls to where the user was. What stands there may still be on its way. Users who scroll meanwhile stay where they are. */
export function returnTo(page: Element, offset: number, signal: AbortSignal): void {
  if (offset === 0) return;
  const latest = performance.now() + patience;
  let isOver = false;
  const stop = () => {
    isOver = true;
  };
  for (const type of ['pointerdown', 'wheel', 'keydown']) {
    page.addEventListener(type, stop, { once: true, passive: true, signal });
  }
  const step = () => {
    if (isOver || signal.aborted || performance.now() > latest) return;
    page.scrollTop = offset;
    if (Math.abs(page.scrollTop - offset) > 1) requestAnimationFrame(step);
  };
  step();
}
