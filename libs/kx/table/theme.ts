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
}

export function getTableTheme(): TableTheme {
  const given = ThemeUtils.parseJSONFromFontFamily('kx-table-option-defaults') ?? {};
  const delay = Number.parseFloat(String(given.showIndicatorDelay));
  return {
    layout: given.layout === 'legacy' ? 'legacy' : 'sticky',
    loadIndicator: given.loadIndicator === 'icon' ? 'icon' : 'skeleton',
    showIndicatorDelay: Number.isNaN(delay) ? 250 : delay,
    selectorColumn: given.selectorColumn === 'hidden' ? 'hidden' : 'visible',
  };
}
