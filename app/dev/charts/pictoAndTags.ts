/*
 * Draws picto charts and tag clouds, two components that are set up in the same way. The inner
 * function `show` does the common part: box, heading, context, keyboard focus and cleanup. In
 * between, it calls back to have the component created, added to the stage and rendered. Each call
 * leaves a function in `ends`, and the function returned by `render` runs them all.
 */
import { PictoChart, type PictoChartOptions } from 'kxs/kxpictochart-toolkit';
import { Context } from 'kxs/kxplx-toolkit';
import { TagCloud, type TagCloudOptions } from 'kxs/kxtagcloud-toolkit';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './legend.css';

/**
 * The counts make 14 + 7 + 5 = 26 figures.
 */
const people: PictoChartOptions = {
  hoverBehavior: 'dim',
  selectionMode: 'multiple',
  items: [
    { name: 'Visited', count: 14, color: 'var(--series-1)', shape: 'human' },
    { name: 'Called', count: 7, color: 'var(--series-2)', shape: 'human' },
    { name: 'No contact', count: 5, color: 'var(--edge-soft)', shape: 'human' },
  ],
};

const pictoCharts: Readonly<Record<string, PictoChartOptions>> = {
  'Accounts of a region': people,
  'In columns from the bottom end, with a gap': {
    layout: 'vertical',
    layoutOrigin: 'bottomEnd',
    items: [
      { name: 'Won', count: 9, color: 'var(--series-5)', shape: 'star' },
      { name: 'Free', count: 3, shape: 'none' },
      { name: 'Lost', count: 8, color: 'var(--series-6)', shape: 'circle' },
    ],
  },
  'Large numbers': {
    items: [
      { name: 'Visits', count: 90_000 },
      { name: 'Calls', count: 30_000, color: 'var(--series-1)' },
    ],
  },
  'Nothing to draw': { items: [] },
};

/**
 * Values fall off quickly, so that the sizes of the words differ clearly: 100, 50, 33.3 and so on,
 * down to 6.7 for the 15th. Colors start again at the ninth word, "Service". Only the first word
 * is a link; for the others the condition is false, and spreading false adds no fields.
 */
const words =
  'Compressor Leak Warranty Delivery Price Quote Cooling Dairy Service Contract Noise Energy Spare Filter Night'
    .split(' ')
    .map((label, index) => ({
      label,
      value: 100 / (index + 1),
      color: `var(--series-${(index % 8) + 1})`,
      ...(index === 0 && { url: '/dev/', shortDesc: 'Opens the workbench' }),
    }));

/**
 * The first two clouds share one array of words, so they show the same content in different
 * layouts. The selection names "Leak" by its label, since the words have no `id`.
 */
const tagClouds: Readonly<Record<string, TagCloudOptions>> = {
  'Words in visit reports': { items: words, hoverBehavior: 'dim', selectionMode: 'single', selection: ['Leak'] },
  'As a cloud': { items: words, layout: 'cloud', hoverBehavior: 'dim' },
  'A single long text': { items: [{ label: 'Refrigerated transport between all warehouses of the north', value: 1 }] },
};

const HEIGHT = 180;

export const piece: Piece = {
  title: 'Picto charts and tag clouds',
  render(host) {
    const ends: (() => void)[] = [];
    // The order matters: the box has to be in the document before its width is read, and `draw`
    // has to return before the component can be given the keyboard focus. `draw` must add the
    // component to the stage itself.
    function show(name: string, draw: (context: Context, width: number) => PictoChart | TagCloud): void {
      const drawing = make('div', { className: 'legend-sample', tabIndex: 0 });
      drawing.style.height = `${HEIGHT}px`;
      host.append(make('h3', {}, name), drawing);
      const context = new Context(drawing);
      context.setReadingDirection(document.dir === 'rtl' ? 'rtl' : 'ltr');
      const component = draw(context, drawing.clientWidth);
      context.setKeyboardFocusArray([component]);
      // Runs much later, but keeps hold of the component and context of this one call.
      ends.push(() => {
        component.destroy();
        context.destroy();
      });
    }
    for (const [name, options] of Object.entries(pictoCharts)) {
      show(name, (context, width) => {
        const chart = new PictoChart(context);
        context.getStage().addChild(chart);
        chart.render(options, width, HEIGHT);
        return chart;
      });
    }
    for (const [name, options] of Object.entries(tagClouds)) {
      show(name, (context, width) => {
        const cloud = new TagCloud(context);
        context.getStage().addChild(cloud);
        cloud.render(options, width, HEIGHT);
        return cloud;
      });
    }
    return () => {
      for (const end of ends) end();
    };
  },
};
