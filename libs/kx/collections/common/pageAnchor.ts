/**
 * Keeps changes of the rows from scrolling the page. Chromium keeps the first visible element of a page in place, even
 * a row in a list that scrolls itself. That row is the first one if the upper part of the list is out of view. Lists
 * that don't scroll themselves still need this. `rows` is the element whose size changes with the rows.
 */
export function keepPageInPlace(list: HTMLElement, rows: Element, signal: AbortSignal): void {
  let isCutOff = false;
  let isExcluded = false;
  const update = () => {
    const shouldExclude = isCutOff && !signal.aborted && list.scrollHeight > list.clientHeight;
    if (shouldExclude === isExcluded) return;
    isExcluded = shouldExclude;
    list.style.overflowAnchor = isExcluded ? 'none' : '';
  };
  const visibility = new IntersectionObserver(
    (entries) => {
      isCutOff = (entries.at(-1)?.intersectionRatio ?? 1) < 1;
      update();
    },
    { threshold: 1 },
  );
  const size = new ResizeObserver(update);
  visibility.observe(list);
  size.observe(rows);
  signal.addEventListener('abort', () => {
    visibility.disconnect();
    size.disconnect();
    update();
  });
}
