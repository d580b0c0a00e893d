import { isElementIntersectingScrollerBounds } from '../../collections/common/dataCollectionUtils.ts';
import { startAnimation } from '../../kernel/animation/startAnimation.ts';
import type { TableHost } from '../host.ts';
import type { TableRow } from '../rows.ts';
import type { RowAction } from '../theme.ts';

/** Moves rows that come, go or change, as far as they are in view and nothing else waits. */
export class RowAnimations {
  /** Rows that came without being seen to come do not make a show of it later. */
  #wasSkipped = false;

  constructor(private readonly host: TableHost) {}

  async run(rows: readonly TableRow[], action: RowAction): Promise<void> {
    const { isCustomElement, queue, theme, tell, parts } = this.host;
    if (!isCustomElement || rows.length === 0) return;
    const isUpdate = this.#wasSkipped;
    this.#wasSkipped = queue.hasOthers;
    const effect = theme.animation[isUpdate ? 'update' : action];
    if (queue.hasOthers || !effect) return;
    const seen = rows.filter(({ element }) => isElementIntersectingScrollerBounds(element, parts.layout.scroller));
    await Promise.all(seen.map(({ element }) => startAnimation(element, action, effect, { _trigger: tell })));
  }
}
