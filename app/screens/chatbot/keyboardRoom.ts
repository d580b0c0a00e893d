/**
 * Tells the page's style sheet as `--view-height` what the phone's keyboard leaves of the window, so that the talk and the
 * field stand above it. Browsers lay the keyboard over the page. Returns what ends that.
 */
export function followKeyboard(page: HTMLElement): () => void {
  const view = window.visualViewport;
  if (!view) return () => {};
  const ended = new AbortController();
  const measure = () => {
    page.style.setProperty('--view-height', `${view.height}px`);
    // Some browsers push the page up to show the field, which is in sight already.
    if (view.offsetTop > 0) scrollTo(0, 0);
  };
  view.addEventListener('resize', measure, { signal: ended.signal });
  measure();
  return () => ended.abort();
}
