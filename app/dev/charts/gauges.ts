/*
 * Puts gauge elements of three kinds on a page: status meters as rings and bars, ratings, and
 * LEDs. The tables hold only what distinguishes a sample; `render` merges that with defaults,
 * creates the elements and hands them to `add`, which places them in a row under a heading. The
 * order of the calls of `add` is therefore the order on the page. The properties are assigned
 * before an element enters the document.
 */
import type { KxLedGaugeElement, KxRatingGaugeElement, KxStatusMeterGaugeElement } from 'kxs/kxgauge';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxgauge';
import './gauges.css';

/**
 * The limits make three ranges, the last one open at its end. The LED gauges below have one value
 * in each: 10 is under 27, 50 lies between 27 and 67, and 90 is above 67.
 */
const thresholds = [{ max: 27 }, { max: 67 }, {}];
/**
 * Without `as const`, the fields would widen to `string` and no longer fit properties that accept
 * only certain words.
 */
const percent = { rendered: 'on', textType: 'percent' } as const;

/**
 * No entry sets `value`, because each is drawn with three different ones and would override them
 * all.
 */
const rings: Readonly<Record<string, Partial<KxStatusMeterGaugeElement>>> = {
  'Rings with 0, 42 and 100 percent': {},
  'Rings in the colors of their thresholds': { thresholds },
  'Half rings with a label': { startAngle: 180, angleExtent: 180, label: { text: 'Won' } },
  'Speedometers with colored ranges': {
    startAngle: 225,
    angleExtent: 270,
    thresholds,
    thresholdDisplay: 'all',
    indicatorSize: 0.4,
    referenceLines: [{ value: 50 }],
  },
  'Editable rings': { readonly: false, step: 5 },
};

/**
 * Entries may set `value` to replace the default of 62, as "Below zero" does with -40. The null in
 * "Without a value" also replaces it, since a spread copies null like any other value.
 */
const bars: Readonly<Record<string, Partial<KxStatusMeterGaugeElement>>> = {
  'A bar with its value beside it': { metricLabel: percent },
  'On a plot area, with a target': {
    plotArea: { rendered: 'on' },
    referenceLines: [{ value: 80 }],
    metricLabel: { rendered: 'on', position: 'insideIndicatorEdge' },
  },
  'In front of its thresholds': { thresholds, thresholdDisplay: 'all', indicatorSize: 0.4 },
  'Below zero': { min: -100, value: -40, metricLabel: { rendered: 'on' } },
  'With a long label': {
    plotArea: { rendered: 'on' },
    label: { text: 'Refrigerated transport between all warehouses of the north' },
  },
  'An editable bar': { readonly: false, plotArea: { rendered: 'on' } },
  'Without a value': { value: null },
};

/**
 * There is no default value for ratings, so each entry brings its own.
 */
const ratings: Readonly<Record<string, Partial<KxRatingGaugeElement>>> = {
  'Editable stars': { value: 3 },
  'Read only, with dots': { value: 4, readonly: true, unselectedState: { shape: 'dot', color: 'var(--edge)' } },
};

export const piece: Piece = {
  title: 'Gauges',
  render(host) {
    const add = (name: string, className: string, elements: readonly HTMLElement[]) => {
      const row = make('div', { className });
      row.append(...elements);
      host.append(make('h3', {}, name), row);
    };
    for (const [name, properties] of Object.entries(rings)) {
      const values = [0, 42, 100];
      // One call makes one ring, so a sample such as "Editable rings" yields three separate
      // elements, for 0, 42 and 100. They share the nested objects of the sample, for example
      // `thresholds`.
      const draw = (value: number): KxStatusMeterGaugeElement =>
        Object.assign(document.createElement('kx-status-meter-gauge'), {
          value,
          orientation: 'circular',
          metricLabel: percent,
          ...properties,
        });
      add(name, 'gauge-rings', values.map(draw));
    }
    for (const [name, properties] of Object.entries(bars)) {
      const bar = Object.assign(document.createElement('kx-status-meter-gauge'), { value: 62, ...properties });
      add(name, 'gauge-bars', [bar]);
    }
    const verticalBars = [20, 70].map((value) =>
      Object.assign(document.createElement('kx-status-meter-gauge'), {
        value,
        orientation: 'vertical',
        plotArea: { rendered: 'on' },
        metricLabel: percent,
      }),
    );
    add('Vertical bars', 'gauge-upright', verticalBars);
    for (const [name, properties] of Object.entries(ratings)) {
      add(name, 'gauge-bars', [Object.assign(document.createElement('kx-rating-gauge'), properties)]);
    }
    const ledGauges = [10, 50, 90].map(
      (value): KxLedGaugeElement => Object.assign(document.createElement('kx-led-gauge'), { value, thresholds }),
    );
    add('LED gauges', 'gauge-rings', ledGauges);
  },
};
