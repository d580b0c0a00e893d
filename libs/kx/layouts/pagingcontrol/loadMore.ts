/*
 * Builds the markup for loading more items once, then adjusts it on each call of show from a
 * snapshot of the paging state. A click on the link only calls the load callback, so nothing
 * changes on screen until show gets new facts.
 */
import { holdFocusNear } from '../../kernel/dom/keyboardFocus.ts';
import type { PageFacts } from './pagedData.ts';
import type { Translate } from './pagingControlOptions.ts';
import { RangeText } from './rangeText.ts';

/** Link that loads more items, or a notice that the maximum is reached. */
export class LoadMore {
  readonly element = document.createElement('div');
  readonly link = document.createElement('a');
  readonly range = new RangeText('kx-pagingcontrol-loadmore-range');
  readonly maxRows = document.createElement('span');

  constructor(
    private readonly translate: Translate,
    load: () => void,
  ) {
    const { element, link, maxRows } = this;
    element.className = 'kx-pagingcontrol-loadmore';
    link.className = 'kx-pagingcontrol-loadmore-link';
    link.href = '#';
    link.role = 'button';
    link.textContent = translate('labelLoadMore');
    link.addEventListener('click', (event) => {
      event.preventDefault();
      load();
    });
    maxRows.className = 'kx-pagingcontrol-loadmore-max-rows';
    maxRows.dir = 'auto';
  }

  show(facts: PageFacts, maxCount: number): void {
    const { element, link, range, maxRows } = this;
    const { start, count, totalSize, confidence } = facts;
    const loadedCount = start + count;
    // Called before the element is hidden or its children are replaced, because both can take the
    // focus from the link. The returned function runs last, when the new content is in place.
    const returnFocus = holdFocusNear(element);
    element.hidden = totalSize === 0 || (loadedCount === totalSize && confidence === 'actual');
    range.show(facts, this.translate);
    maxRows.textContent = this.translate('labelLoadMoreMaxRows', { maxCount });
    // The notice replaces the link as soon as the maximum is reached: with maxCount 50, start 0
    // and count 25 show the link, and count 50 shows the notice.
    const content = loadedCount < maxCount ? [link, range.element] : [maxRows];
    const isUnchanged =
      content.every((part) => part.parentElement === element) && content.length === element.childElementCount;
    // Replacing the link would remove the focus from it.
    if (!isUnchanged) element.replaceChildren(...(count > 0 ? content : []));
    returnFocus();
  }
}
