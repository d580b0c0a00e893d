/*
 * Checks the layout with made-up measurements, so that expected positions can be worked out by
 * hand and no fonts are needed. The first group tests the column calculation alone. The second one
 * passes options through `layoutLegend` and compares the positions of items, titles and buttons by
 * name.
 */
import { describe, expect, it } from 'vitest';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { _calcColumns } from './columns.ts';
import { type LegendMeasures, layoutLegend, SCROLLBAR_SPACE } from './legendLayout.ts';
import type { LegendOptions } from './legendOptions.ts';

describe('columns', () => {
  // With a height of 56, (56 + 4) / (16 + 4) gives 3 rows, so seven items need 3 columns. With a
  // width of 100, two columns share 100 - 10 pixels, which is 45 each. With a width of 25, three
  // columns would get less than 2 pixels each, below the symbol width of 10.
  const sizes = { itemWidth: 60, symbolWidth: 10, rowHeight: 16, rowGap: 4, columnGap: 10 };

  it.each([
    ['seven items fill three columns if only three rows fit', 300, 56, false, 7, [3, 3, 60]],
    ['all items are in one column if the height is unlimited', 300, Number.POSITIVE_INFINITY, false, 7, [7, 1, 60]],
    ['items fill the whole width of each row', 200, Number.POSITIVE_INFINITY, true, 7, [3, 3, 60]],
    ['columns shrink to share the space', 100, 16, false, 2, [1, 2, 45]],
    ['nothing is shown if columns are narrower than a symbol', 25, 16, false, 3, [0, 0, 0]],
    ['nothing is shown if no row fits', 300, 15, false, 3, [0, 0, 0]],
  ])('%s', (_, width, height, isRowFlow, count, [rows, columns, columnWidth]) => {
    const result = _calcColumns({ width, height, isRowFlow }, { ...sizes, count });
    expect(result).toEqual({ rows, columns, width: columnWidth });
  });
});

describe('a legend', () => {
  /** Each letter is 10 pixels wide. */
  const measures: LegendMeasures = {
    gaps: {
      outerGapWidth: 3,
      outerGapHeight: 3,
      titleGapWidth: 17,
      titleGapHeight: 9,
      symbolGapWidth: 5,
      symbolGapHeight: 4,
      rowGap: 4,
      columnGap: 10,
      sectionGapHeight: 16,
      sectionGapWidth: 24,
    },
    symbolWidth: 10,
    rowHeight: 16,
    buttonWidth: 16,
    buttonHeight: 30,
    isRightToLeft: false,
    // An item is 15 pixels wider than its text: 10 for the symbol and 5 for the gap.
    measureItem: (text = '') => 10 * text.length,
    fitTitle: (title, _section, maxWidth) => ({ text: title, w: Math.min(maxWidth, 10 * title.length), h: 14 }),
  };

  const itemsOf = (...texts: readonly string[]) => ({ items: texts.map((text) => ({ text })) });

  /** Returns the position of each item and title, by its text. */
  function place(options: LegendOptions, width: number, height: number, isRightToLeft = false) {
    const layout = layoutLegend(options, new Rectangle(0, 0, width, height), { ...measures, isRightToLeft });
    const places = layout?.parts.map((part) => {
      const name = part.type === 'item' ? part.item.text : part.type === 'title' ? part.text : part.type;
      return [name, part.box.x, part.box.y];
    });
    const box = layout && [layout.box.x, layout.box.y, layout.box.w, layout.box.h];
    return { box, places, isScrolling: layout?.isScrolling };
  }

  const row: LegendOptions = { orientation: 'horizontal', sections: [itemsOf('ab', 'cd')] };

  it('is on one line, mirrored in right-to-left languages', () => {
    // Each item is 10 + 5 + 20 = 35 wide, so the second one starts at 3 + 35 + 10 = 48. The box is
    // 80 wide plus two outer gaps of 3.
    expect(place(row, 200, 50)).toEqual({
      box: [0, 0, 86, 22],
      places: [
        ['ab', 3, 3],
        ['cd', 48, 3],
      ],
      isScrolling: false,
    });
    const mirrored = place(row, 200, 50, true);
    expect(mirrored.box).toEqual([114, 0, 86, 22]);
    // Mirrored within the width of 200: 200 - 3 - 35 = 162 and 200 - 48 - 35 = 117.
    expect(mirrored.places).toEqual([
      ['ab', 162, 3],
      ['cd', 117, 3],
    ]);
  });

  it('can be aligned with the center or the end of its space', () => {
    // The inner space is 194 by 44 and the content 80 by 16, so the center is half of 114 and half
    // of 28 away.
    expect(place({ ...row, halign: 'center', valign: 'middle' }, 200, 50).box).toEqual([57, 14, 86, 22]);
    expect(place({ ...row, halign: 'end', vAlign: 'bottom' }, 200, 50).box).toEqual([114, 28, 86, 22]);
  });

  it("moves a section that doesn't fit beside the others to its own row, or into columns", () => {
    const sections = [itemsOf('ab'), itemsOf('cd'), itemsOf('efghij', 'kl'), itemsOf('mnopqrst', 'uvwxyz', '12')];
    const { places } = place({ orientation: 'horizontal', sections }, 156, 400);
    // 150 pixels are available. The third section needs 120 but only 32 remain beside the first
    // two, so it gets its own row. The fourth would need 225 on one line, and its columns of 95
    // don't fit side by side, so its items are stacked.
    expect(places).toEqual([
      ['ab', 3, 3],
      ['cd', 62, 3],
      ['efghij', 3, 35],
      ['kl', 88, 35],
      ['mnopqrst', 3, 67],
      ['uvwxyz', 3, 87],
      ['12', 3, 107],
    ]);
  });

  it('scrolls if it is higher than its space, and never gets larger than its space', () => {
    const sections = [{ title: 'Size', ...itemsOf('a', 'b', 'c', 'd') }];
    const scrolled = place({ orientation: 'vertical', sections }, 100, 60);
    // The content is 14 + 9 + 76 = 99 high and only 54 fit. All parts are still placed, but the
    // box ends at the height of the space.
    expect(scrolled).toMatchObject({ isScrolling: true, box: [0, 0, 46, 60] });
    expect(scrolled.places).toHaveLength(5);
    const longTexts = [itemsOf('Refrigeration', 'Compressors', 'Parts', 'Training')];
    expect(place({ orientation: 'vertical', sections: longTexts }, 100, 60).box?.[2]).toBe(100 - SCROLLBAR_SPACE);
  });

  it('shows only the title of a collapsed section', () => {
    const sections = [
      { title: 'One', collapsible: true, expanded: false, ...itemsOf('a') },
      { title: 'Two', ...itemsOf('b') },
    ];
    // The first title is 3 + 16 + 5 = 24 from the left and centered beside the button, (30 - 14) /
    // 2 = 8 lower. The next section follows after the smaller title gap: 3 + 30 + 9 = 42.
    expect(place({ orientation: 'vertical', sections }, 100, 200).places).toEqual([
      ['button', 3, 3],
      ['One', 24, 11],
      ['Two', 3, 42],
      ['b', 3, 65],
    ]);
  });

  it.each([
    ['the gaps fill the space', row, 6, 50],
    ['there are no items', { orientation: 'vertical' }, 100, 100],
  ])("isn't drawn if %s", (_, options, width, height) => {
    expect(place(options, width, height).box).toBeUndefined();
  });
});
