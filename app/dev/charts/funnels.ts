/*
 * Draws funnels and pyramids straight onto toolkit contexts, without a chart element around them.
 * The samples are variations of one set of options, and each gets its own `div`, `Context` and
 * `Chart`. `render` collects one function per sample that undoes this, and returns a single
 * function that calls them all, so the caller has to call it when the piece goes away.
 */
import { Chart, type ChartOptions } from 'kxs/kxchart-toolkit';
import { Context } from 'kxs/kxplx-toolkit';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './legend.css';

type Slice = readonly [name: string, value: number | null, targetValue?: number];

const stages: readonly Slice[] = [
  ['Qualification', 215],
  ['Site survey', 432],
  ['Proposal', 396],
  ['Negotiation', 242],
];

/**
 * Turns each slice into a series of its own with a single item. `['Leads', 90, 120]` gets the
 * value 90, the label "€90K" and the target 120. A null value gets no label, since the text would
 * read "€nullK". A target that is absent or 0 adds no `targetValue`.
 */
const seriesOf = (slices: readonly Slice[]) =>
  slices.map(([name, value, targetValue]) => ({
    id: name,
    name,
    items: [{ value, ...(value === null ? {} : { label: `€${value}K` }), ...(targetValue && { targetValue }) }],
  }));

/**
 * Samples spread this object and replace whole fields: a sample with its own `series` loses these
 * stages.
 */
const funnel: ChartOptions = { type: 'funnel', groups: ['Sales'], selectionMode: 'single', series: seriesOf(stages) };

const samples: Readonly<Record<string, ChartOptions>> = {
  Vertical: funnel,
  'With targets': {
    ...funnel,
    series: seriesOf([
      ['Leads', 90, 120],
      ['Visits', 40, 90],
      ['Offers', 60, 60],
      ['Orders', 4, 30],
    ]),
  },
  Horizontal: { ...funnel, orientation: 'horizontal' },
  '3D effect': { ...funnel, styleDefaults: { threeDEffect: 'on', seriesEffect: 'gradient' } },
  Patterns: { ...funnel, styleDefaults: { seriesEffect: 'pattern' } },
  'Missing, negative and tiny values, and a long name': {
    ...funnel,
    series: seriesOf([
      ['A stage whose name is much longer than the funnel is wide, so that it’s truncated', 300],
      ['Nothing', null],
      ['Lost', -40],
      ['Tiny', 3],
      ['Won', 200],
    ]),
  },
  'Values without labels': {
    ...funnel,
    series: [1_234_567, 432_000, 99_950, 7.5].map((value, index) => ({
      name: `Stage ${index + 1}`,
      items: [{ value }],
    })),
  },
  Pyramid: { ...funnel, type: 'pyramid' },
  '3D pyramid': { ...funnel, type: 'pyramid', styleDefaults: { threeDEffect: 'on' } },
  'Nothing to draw': { ...funnel, series: seriesOf([['Qualification', 0]]) },
};

/**
 * Used for both the box and the drawing, which have to agree.
 */
const HEIGHT = 220;

export const piece: Piece = {
  title: 'Funnels and pyramids',
  render(host) {
    const ends = Object.entries(samples).map(([name, options]) => {
      const drawing = make('div', { className: 'legend-sample', tabIndex: 0 });
      drawing.style.height = `${HEIGHT}px`;
      // Has to come before `clientWidth` is read below, as an element outside the document has a
      // width of 0.
      host.append(make('h3', {}, name), drawing);
      const context = new Context(drawing);
      context.setReadingDirection(document.dir === 'rtl' ? 'rtl' : 'ltr');
      const chart = new Chart(context);
      context.getStage().addChild(chart);
      context.setKeyboardFocusArray([chart]);
      chart.render(options, drawing.clientWidth, HEIGHT);
      // Takes things down in the reverse order of their creation: the chart was built on the
      // context, so it goes first.
      return () => {
        chart.destroy();
        context.destroy();
      };
    });
    return () => {
      for (const end of ends) end();
    };
  },
};
