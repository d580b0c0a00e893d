/*
 * Draws legends on their own, without a chart beside them. Each sample gets a context, a legend
 * and a note below it. A legend is first asked for its preferred size, and the answer sets the
 * height of both its box and its drawing. Hiding or showing a category reports back through the
 * legend's callback, which updates the note. The function that `render` returns destroys all
 * legends and contexts.
 */
import { Legend, type LegendOptions } from 'kxs/kxlegend-toolkit';
import { Context } from 'kxs/kxplx-toolkit';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './legend.css';

/**
 * Colors repeat after eight names: the ninth has index 8 and gets `--series-1` again, and the last
 * of the 20 warehouses, index 19, gets `--series-4`.
 */
const seriesOf = (...names: readonly string[]) =>
  names.map((text, index) => ({ text, color: `var(--series-${(index % 8) + 1})` }));

const translations = {
  stateHidden: 'hidden',
  stateVisible: 'shown',
  tooltipExpand: 'Open',
  tooltipCollapse: 'Close',
};

/**
 * Shared by the legends that lie in a row. Samples spread it first, so their own fields win: "Two
 * sections" turns `hideAndShowBehavior` off this way. The upright legends don't use it and
 * therefore repeat the translations.
 */
const row: LegendOptions = {
  orientation: 'horizontal',
  halign: 'center',
  hideAndShowBehavior: 'withRescale',
  hoverBehavior: 'dim',
  translations,
};

/**
 * An entry in `hiddenCategories` has to match the text of an item, as "Cool" does, because these
 * items have no other identifier.
 */
const samples: Readonly<Record<string, LegendOptions>> = {
  'Below a chart': { ...row, hiddenCategories: ['Cool'], sections: [{ items: seriesOf('Hot', 'Warm', 'Cool') }] },
  'Lines and bars': {
    ...row,
    sections: [
      {
        items: [
          { text: 'Deals won', color: 'var(--series-1)' },
          { text: 'Revenue', color: 'var(--series-2)', type: 'line' },
          { text: 'Target', color: 'var(--series-4)', type: 'line', lineStyle: 'dashed' },
          { text: 'Visits', color: 'var(--series-5)', type: 'lineWithMarker', markerShape: 'circle' },
        ],
      },
    ],
  },
  'Two sections': {
    ...row,
    hideAndShowBehavior: 'off',
    sections: [
      {
        title: 'Type',
        items: [
          { text: 'Customer', color: 'var(--ink-2)', markerShape: 'circle' },
          { text: 'Prospect', color: 'var(--ink-2)' },
        ],
      },
      { title: 'Industry', items: seriesOf('Dairy', 'Meat', 'Drinks', 'Logistics') },
    ],
  },
  'More items than fit in a row': {
    ...row,
    sections: [{ items: seriesOf('Cold rooms', 'Compressors', 'Condensers', 'Spare parts', 'Refrigerated transport') }],
  },
  'Beside a chart': {
    hideAndShowBehavior: 'withRescale',
    translations,
    title: 'Sales',
    sections: [
      { title: 'Regions', collapsible: 'on', items: seriesOf('North', 'East') },
      { title: 'Products', collapsible: 'on', expanded: 'off', items: seriesOf('Cold rooms') },
      {
        title: 'A title that is much too long for a legend as narrow as this one',
        items: seriesOf('South and west of the river'),
      },
    ],
  },
  'Higher than the available space': {
    hideAndShowBehavior: 'withRescale',
    translations,
    sections: [{ items: seriesOf(...Array.from({ length: 20 }, (_, index) => `Warehouse ${index + 1}`)) }],
  },
};

/** Maximum height of a legend, in pixels. */
const HEIGHT = 300;

export const piece: Piece = {
  title: 'Legends',
  render(host) {
    const ends = Object.entries(samples).map(([name, options]) => {
      const drawing = make('div', { className: 'legend-sample', tabIndex: 0 });
      const log = make('p', { className: 'workbench-note' });
      // The width is measured further down and would be 0 if the box weren't in the document yet.
      host.append(make('h3', {}, name), drawing, log);
      const context = new Context(drawing);
      context.setReadingDirection(document.dir === 'rtl' ? 'rtl' : 'ltr');
      // The callback receives other events too, so the type is checked before `hiddenCategories`
      // is read. An empty list joins to an empty text, for which the note says "nothing". The note
      // has no text before the first such event, even where a category starts out hidden.
      const legend = new Legend(context, (event) => {
        if (event.type === 'categoryHide' || event.type === 'categoryShow') {
          log.textContent = `Hidden: ${event.hiddenCategories.join(', ') || 'nothing'}`;
        }
      });
      context.getStage().addChild(legend);
      context.setKeyboardFocusArray([legend]);
      const width = drawing.clientWidth;
      // Measures with the same options and width as the drawing below, as another width could
      // break the rows differently and make `h` wrong.
      const { h } = legend.getPreferredSize(options, width, HEIGHT);
      drawing.style.height = `${h}px`;
      legend.render(options, width, h);
      // The legend goes before the context it was created with.
      return () => {
        legend.destroy();
        context.destroy();
      };
    });
    return () => {
      for (const end of ends) end();
    };
  },
};
