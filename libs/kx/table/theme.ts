import type { EffectRequest } from '../kernel/animation/startAnimation.ts';
import { isPlainRecord } from '../kernel/plainRecord.ts';
import { ThemeUtils } from '../kernel/theme/themeUtils.ts';

/** What the theme decides. */
export interface TableTheme {
  /** "sticky": one scroller, with header, footer and frozen columns that stay. "legacy": header and footer scroll beside the rows. */
  readonly layout: 'sticky' | 'legacy';
  readonly loadIndicator: 'skeleton' | 'icon';
  /** How long a fetch goes unnoticed, in milliseconds. */
  readonly showIndicatorDelay: number;
  /** Whether tables in which several rows can be selected have a column of check boxes. */
  readonly selectorColumn: 'visible' | 'hidden';
  /** Whether the table's menu is as in older themes, where what sorts stands below an entry of its own. */
  readonly hasSortGroup: boolean;
  /** How rows move, by what happens to them. Without an effect, they don't. */
  readonly animation: Readonly<Record<RowAction, EffectRequest>>;
}

export type RowAction = 'add' | 'remove' | 'update';

const isEffect = (value: unknown): value is Exclude<EffectRequest, string> => typeof value === 'object';

export function getTableTheme(): TableTheme {
  const given = ThemeUtils.parseJSONFromFontFamily('kx-table-option-defaults') ?? {};
  const { add, remove, update } = isPlainRecord(given.animation) ? given.animation : {};
  const [coming, going, changing] = [add, remove, update].map((effect) => (isEffect(effect) ? effect : null));
  const delay = Number.parseFloat(String(given.showIndicatorDelay));
  return {
    layout: given.layout === 'legacy' ? 'legacy' : 'sticky',
    loadIndicator: given.loadIndicator === 'icon' ? 'icon' : 'skeleton',
    showIndicatorDelay: Number.isNaN(delay) ? 250 : delay,
    hasSortGroup: ThemeUtils.parseJSONFromFontFamily('kx-theme-json')?.behavior !== 'fernwick',
    selectorColumn: given.selectorColumn === 'hidden' ? 'hidden' : 'visible',
    animation: { add: coming, remove: going, update: changing },
  };
}
