/*
 * Supplies the default look and position of a strip. One options object goes to the base class
 * under the key `mirel`, together with the optional context. Colors are CSS variables with a
 * literal fallback, so a page can restyle the strip by defining the variables.
 */
import { BaseComponentDefaults } from '../component/baseComponentDefaults.ts';
import type { Context } from '../scene/context.ts';
import type { OverviewOptions } from './overviewOptions.ts';

const SURFACE = 'var(--surface, #ffffff)';
const BORDER = 'var(--ink-2, #4f4f4f)';

/**
 * `borderTopColor` has no default, so the lines before and after the window get no stroke until an
 * owner sets that color. The panels are translucent, which dims what lies beneath them.
 */
const mirel: OverviewOptions = {
  overviewPosition: 'below',
  style: {
    overviewBackgroundColor: 'var(--sky, #e6ecf3)',
    currentTimeIndicatorColor: 'var(--accent, #c000d1)',
    timeIndicatorColor: 'var(--edge-soft, #bcc7d2)',
    timeAxisBarColor: 'var(--line, #e5e5e5)',
    timeAxisBarAlpha: 1,
    labelStyle: `${BaseComponentDefaults.FONT_SIZE_12} font-weight: bold; color: var(--ink-2, #4f4f4f)`,
    leftFilterPanelColor: SURFACE,
    leftFilterPanelAlpha: 0.7,
    rightFilterPanelColor: SURFACE,
    rightFilterPanelAlpha: 0.7,
    windowBackgroundColor: SURFACE,
    windowBackgroundAlpha: 1,
    windowBorderTopColor: BORDER,
    windowBorderRightColor: BORDER,
    windowBorderBottomColor: BORDER,
    windowBorderLeftColor: BORDER,
    windowBorderTopStyle: 'solid',
    windowBorderRightStyle: 'solid',
    windowBorderBottomStyle: 'solid',
    windowBorderLeftStyle: 'solid',
    handleFillColor: BORDER,
    handleTextureColor: SURFACE,
  },
};

export class OverviewDefaults extends BaseComponentDefaults<OverviewOptions> {
  constructor(context?: Pick<Context, 'dataProviderProps'>) {
    super({ mirel }, context);
  }
}
