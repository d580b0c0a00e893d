import '../gantt.css';
import { ThemeUtils } from '../../../kernel/theme/themeUtils.ts';
import { getAxisHeight } from '../axisHeights.ts';
import type { GanttOptions } from '../ganttOptions.ts';

/**
 * Returns the height of a table header that aligns the rows of the table with those of the gantt next to it. The first
 * argument is unused, but applications still pass it.
 */
export function computeTableColumnHeaderHeight(
  _framework: unknown,
  element: Element | null | undefined,
  { majorAxis, minorAxis }: Pick<GanttOptions, 'majorAxis' | 'minorAxis'>,
): number {
  const host = element ?? undefined;
  const axes = getAxisHeight('majorAxis', majorAxis, host) + getAxisHeight('minorAxis', minorAxis, host);
  const isMirel = ThemeUtils.parseJSONFromFontFamily('kx-theme-json')?.behavior === 'mirel';
  // Includes the border around the gantt.
  return isMirel ? axes : axes + 1;
}
