import type { EffectRequest } from '../kernel/animation/startAnimation.ts';
import { isPlainRecord } from '../kernel/plainRecord.ts';
import { ThemeUtils } from '../kernel/theme/themeUtils.ts';

/** Settings from the theme. */
export interface TableTheme {
  /**
   * "sticky": one scroller, in which the header, footer and frozen columns stay in place. "legacy": the rows scroll
   * between the header and the footer.
   */
  readonly layout: 'sticky' | 'legacy';
  readonly loadIndicator: 'skeleton' | 'icon';
  /** Delay before the loading indicator appears, in milliseconds. */
  readonly showIndicatorDelay: number;
  /** Whether tables with multiple row selection have a column of check boxes. */
  readonly selectorColumn: 'visible' | 'hidden';
  /** Whether the table's menu has a submenu for sorting, as in older themes. */
  readonly hasSortGroup: boolean;
  /** Effects for rows that are added, removed or updated. Without an effect, there is no animation. */
  readonly animation: Readonly<Record<RowAction, EffectRequest>>;
}

export type RowAction = 'add' | 'remove' | 'update';

const isEffect = (value: unknown): value is Exclude<EffectRequest, string> => typeof value === 'object';

export function getTableTheme(): TableTheme {
  const settings = ThemeUtils.parseJSONFromFontFamily('kx-table-option-defaults') ?? {};
  const { add, remove, update } = isPlainRecord(settings.animation) ? settings.animation : {};
  const [addEffect, removeEffect, updateEffect] = [add, remove, update].map((effect) =>
    isEffect(effect) ? effect : null,
  );
  const delay = Number.parseFloat(String(settings.showIndicatorDelay));
  return {
    layout: settings.layout === 'legacy' ? 'legacy' : 'sticky',
    loadIndicator: settings.loadIndicator === 'icon' ? 'icon' : 'skeleton',
    showIndicatorDelay: Number.isNaN(delay) ? 250 : delay,
    hasSortGroup: ThemeUtils.parseJSONFromFontFamily('kx-theme-json')?.behavior !== 'fernwick',
    selectorColumn: settings.selectorColumn === 'hidden' ? 'hidden' : 'visible',
    animation: { add: addEffect, remove: removeEffect, update: updateEffect },
  };
}
