/*
 * Turns the legend options into the numbers and measuring functions that the layout needs before
 * anything is drawn. measureLegend scales the gaps, derives the symbol size and the row height,
 * and returns closures that measure texts with the context and options it was given. The renderer
 * calls getSymbolSize and getTitleStyle again while drawing, so a change to either affects both
 * the reserved space and the drawn result.
 */
import type { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { shorten } from '../../plx/text/shorten.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import { asStyle } from '../chart/style/levels.ts';
import { areItemsToggles, isItemDrillable } from './itemState.ts';
import { LegendDefaults } from './legendDefaults.ts';
import type { LegendMeasures } from './legendLayout.ts';
import type { LegendGaps, LegendOptions, LegendSection } from './legendOptions.ts';

const _DEFAULT_SYMBOL_SIZE = 12;
/** Width of line symbols. Shorter ones would make different dashes hard to tell apart. */
const LINE_WIDTH = 16;
const _BUTTON_SIZE = 16;
/** Minimum height of a target that is easy to tap, in pixels. */
const TARGET_HEIGHT = 44;
/** Distance by which the target of an item extends beyond the item on each side. */
export const _FOCUS_GAP = 2;

const noGaps: LegendGaps = {
  outerGapWidth: 0,
  outerGapHeight: 0,
  titleGapWidth: 0,
  titleGapHeight: 0,
  symbolGapWidth: 0,
  symbolGapHeight: 0,
  rowGap: 0,
  columnGap: 0,
  sectionGapHeight: 0,
  sectionGapWidth: 0,
};

/**
 * A section's own items come before those of its nested sections, at any depth. Missing lists
 * count as empty.
 */
const allItems = (sections: readonly LegendSection[] = []): NonNullable<LegendSection['items']> =>
  sections.flatMap(({ items = [], sections: nested }) => [...items, ...allItems(nested)]);

/**
 * Without a section, the title is the one of the whole legend, which doesn't take part in the
 * merge with _sectionTitleStyle.
 */
export function getTitleStyle(options: LegendOptions, section: LegendSection | undefined): CSSStyle | undefined {
  return section
    ? CSSStyle.mergeStyles([options._sectionTitleStyle, asStyle(section.titleStyle)])
    : asStyle(options.titleStyle);
}

export interface SymbolSize {
  readonly symbolWidth: number;
  readonly symbolHeight: number;
}

/**
 * If only one dimension is given, it serves for both, so a symbolWidth of 20 alone gives 20 by 20.
 * With neither, the size is 12 by 12, or 16 by 12 as soon as one item is a line.
 */
export function getSymbolSize({ symbolWidth, symbolHeight, sections }: LegendOptions): SymbolSize {
  // Drops units and fractions, so '12px' gives 12 and '10.7' gives 10. Text that doesn't start
  // with a number gives 0.
  const parse = (size: number | string) => Number.parseInt(String(size), 10) || 0;
  const [width, height] = [symbolWidth ?? symbolHeight, symbolHeight ?? symbolWidth];
  if (width !== undefined && height !== undefined) return { symbolWidth: parse(width), symbolHeight: parse(height) };
  const hasLines = allItems(sections).some(({ type, symbolType }) => (type ?? symbolType)?.startsWith('line'));
  return { symbolWidth: hasLines ? LINE_WIDTH : _DEFAULT_SYMBOL_SIZE, symbolHeight: _DEFAULT_SYMBOL_SIZE };
}

export function measureLegend(context: Context, options: LegendOptions): LegendMeasures {
  // The options can differ from those the legend holds, because the renderer's measure takes them
  // separately. This small object makes getGapSize see the ones passed in.
  const legend = { getCtx: () => context, getOptions: () => options };
  const scale = (gap: number) => LegendDefaults.getGapSize(legend, gap);
  const unscaledGaps = options.layout ?? noGaps;
  const gaps: LegendGaps = {
    outerGapWidth: scale(unscaledGaps.outerGapWidth),
    outerGapHeight: scale(unscaledGaps.outerGapHeight),
    titleGapWidth: scale(unscaledGaps.titleGapWidth),
    titleGapHeight: scale(unscaledGaps.titleGapHeight),
    symbolGapWidth: scale(unscaledGaps.symbolGapWidth),
    symbolGapHeight: scale(unscaledGaps.symbolGapHeight),
    rowGap: scale(unscaledGaps.rowGap),
    columnGap: scale(unscaledGaps.columnGap),
    sectionGapHeight: scale(unscaledGaps.sectionGapHeight),
    sectionGapWidth: scale(unscaledGaps.sectionGapWidth),
  };
  const { symbolWidth, symbolHeight } = getSymbolSize(options);
  const textStyle = asStyle(options.textStyle);
  // With a text height of 14, a symbol height of 12 and a gap of 4, this is 18.
  const plainHeight = Math.max(TextUtils.getTextStringHeight(context, textStyle), symbolHeight) + gaps.symbolGapHeight;
  const areItemsClickable =
    areItemsToggles(options) || allItems(options.sections).some((item) => isItemDrillable(options, item));
  // The target of an item extends 2 pixels above and below it, so a clickable row needs only 44 -
  // 2 * 2 = 40. A plain height of 18.4 therefore becomes 40 if items are clickable and 19 if not.
  return {
    gaps,
    symbolWidth,
    rowHeight: Math.ceil(areItemsClickable ? Math.max(plainHeight, TARGET_HEIGHT - 2 * _FOCUS_GAP) : plainHeight),
    buttonWidth: _BUTTON_SIZE,
    // Together with the gap below it, where nothing else can be tapped, the button is high enough to tap.
    buttonHeight: TARGET_HEIGHT - gaps.titleGapHeight,
    isRightToLeft: context.getReadingDirection() === 'rtl',
    measureItem: (text) => TextUtils.getTextStringWidth(context, text, textStyle),
    fitTitle(title, section, maxWidth) {
      const style = getTitleStyle(options, section);
      const widthOf = (line: string) => TextUtils.getTextStringWidth(context, line, style);
      const text = shorten(title, 1, (line) => widthOf(line) <= maxWidth);
      // An empty result gives undefined instead of a box without text.
      return text ? { text, w: widthOf(text), h: TextUtils.getTextStringHeight(context, style) } : undefined;
    },
  };
}
