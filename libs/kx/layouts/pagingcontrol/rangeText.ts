import type { PageFacts } from './pagedData.ts';
import type { Translate } from './pagingControlOptions.ts';

/** Shows the range of visible items, and the total. */
export class RangeText {
  readonly element = document.createElement('span');
  readonly current = document.createElement('span');
  readonly total = document.createElement('span');

  constructor(name: string) {
    this.element.className = name;
    // The translated words around the numbers decide the direction, since they may be in another script than the page.
    this.element.dir = 'auto';
    this.current.className = `${name}-current`;
    this.total.className = `${name}-max`;
    this.element.append(this.current, ' ', this.total);
  }

  show({ start, count, totalSize, confidence }: PageFacts, translate: Translate): void {
    const [from, to] = [start + 1, start + count];
    this.element.hidden = count === 0;
    this.current.textContent = from === to ? String(from) : translate('labelRange', { from, to });
    const key = confidence === 'actual' ? 'labelRangeMax' : 'labelRangeMaxAtLeast';
    const isKnown = confidence !== 'unknown' && totalSize >= 0;
    this.total.textContent = isKnown ? translate(key, { total: totalSize }) : '';
  }
}
