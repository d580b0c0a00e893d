import '../gantt.css';
import { ThemeUtils } from '../../../kernel/theme/themeUtils.ts';
import { getAxisHeight } from '../axisHeights.ts';
import type { GanttOptions } from '../ganttOptions.ts';

/**
 * How high the header of a table has to be for its rows to stand in line with those of the gantt beside it. Nobody needs the first
 * argument any more, which pages still pass.
 */
export function computeTableColumnHeaderHeight(
  _framework: unknown,
  element: Element | null | undefined,
  { majorAxis, minorAxis }: Pick<GanttOptions, 'majorAxis' | 'minorAxis'>,
): number {
  const host = element ?? undefined;
  const axes = getAxisHeight('majorAxis', majorAxis, host) + getAxisHeight('minorAxis', minorAxis, host);
  const isMirel = ThemeUtils.parseJSONFromFontFamily('kx-theme-json')?.behavior === 'mirel';
  // The border around the gantt.
  return isMirel ? axes : axes + 1;
}
