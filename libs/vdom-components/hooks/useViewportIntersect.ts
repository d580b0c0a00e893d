import { useEffect } from 'preact/hooks';

export interface ScrollerSource {
  readonly scroller: () => Element | null | undefined;
}

/**
 * Calls back when an element that matches the selector becomes visible, or is within a margin above or below. Looks for
 * the elements after each rendering, so use it in the component around a list and not in its rows.
 */
export function useViewportIntersect(
  source: ScrollerSource,
  margin: number | undefined,
  selector: string,
  onIntersect: () => void,
): void {
  useEffect(() => {
    const scroller = source.scroller();
    if (!scroller) return;
    const { body, documentElement } = scroller.ownerDocument;
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ isIntersecting }) => isIntersecting)) onIntersect();
      },
      {
        root: scroller === body || scroller === documentElement ? null : scroller,
        rootMargin: `${margin ?? 0}px 0px`,
        threshold: 0,
      },
    );
    for (const element of scroller.querySelectorAll(selector)) observer.observe(element);
    return () => observer.disconnect();
  });
}
