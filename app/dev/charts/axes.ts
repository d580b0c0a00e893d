/*
 * Draws the chart toolkit's axis in many configurations, each in its own drawing with a heading.
 * Helpers produce the options for group and time axes, and a table of named samples holds the
 * results. Drawing asks the axis for its preferred size, places it at the edge of an area, renders
 * it and then adds gridlines at its major ticks. Side axes swap sides when the page reads from
 * right to left, and the returned function destroys the contexts.
 */
import { Axis, type AxisOptions } from 'kxs/kxplx-axis';
import { Context, CSSStyle, Line, Rectangle, Stroke } from 'kxs/kxplx-toolkit';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './axes.css';

/**
 * In milliseconds, the unit of the time values below.
 */
const HOUR = 3_600_000;
const [MONTHS, STAGES] = [
  ['Oct', 'Nov', 'Dec', 'Jan', 'Feb', 'Mar'],
  ['Qualification', 'Site survey with the customer', 'Proposal', 'Negotiation'],
];
/**
 * Forty long names are far more than fit side by side, which forces the axis to rotate, shorten or
 * skip labels.
 */
const CUSTOMERS = Array.from({ length: 40 }, (_, index) => `Northern Steamship Company ${index + 1}`);
/**
 * Months count from 0, so this is midnight on 27 March 2026 in local time.
 */
const START = new Date(2026, 2, 27).getTime();

/**
 * The further options are spread last, so a sample can replace the position or the offsets set
 * here.
 */
const groups = (names: AxisOptions['groups'], more: AxisOptions = {}): AxisOptions => ({
  position: 'bottom',
  _isGroupAxis: true,
  groups: names ?? [],
  startGroupOffset: 0.5,
  endGroupOffset: 0.5,
  ...more,
});

/**
 * The first and last values become the range, so timeOf has to return rising times. The language
 * is read from the page when the samples are built, with English as the fallback.
 */
const times = (count: number, timeOf: (index: number) => number, more: AxisOptions = {}): AxisOptions => {
  const timeValues = Array.from({ length: count }, (_, index) => timeOf(index));
  return {
    position: 'bottom',
    timeAxisType: 'enabled',
    zoomAndScroll: 'off',
    groups: timeValues,
    dataMin: timeValues[0] ?? 0,
    dataMax: timeValues.at(-1) ?? 0,
    _locale: document.documentElement.lang || 'en',
    ...more,
  };
};

/**
 * Three levels deep: 2 years with 3 quarters of 2 results each make 12 innermost groups.
 */
const quarters = ['2025', '2026'].map((name) => ({
  name,
  groups: ['First quarter', 'Second quarter', 'Third quarter'].map((quarter) => ({
    name: quarter,
    groups: ['Won', 'Lost'],
  })),
}));

const numbers: AxisOptions = { position: 'bottom', dataMin: 0, dataMax: 432_000, title: 'Amount' };

/**
 * Days, months and years are made from calendar parts and not by adding hours, so each lands on
 * local midnight even when a day has 23 hours. The Date constructor carries over: month 12 of 2025
 * is January 2026, and 32 March is 1 April. The 13 values at two-hour steps span 24 hours.
 * Squaring the index gives 1, 2, 5, 10 and 17 March, so the gaps grow.
 */
const samples: Readonly<Record<string, AxisOptions>> = {
  Numbers: numbers,
  'Numbers around zero': {
    ...numbers,
    dataMin: -37,
    dataMax: 87,
    title: 'Change since last year, including deals that are still open',
  },
  Decades: { position: 'bottom', scale: 'log', dataMin: 3, dataMax: 60_000 },
  Groups: groups(MONTHS),
  'Groups with long names': groups(STAGES, { title: 'Stage' }),
  'Many groups': groups(CUSTOMERS),
  'Many groups, labels not rotated': groups(CUSTOMERS, { tickLabel: { rotation: 'none' } }),
  'Groups in groups': groups(quarters),
  'Groups as wide as their bars': groups(MONTHS, { _groupWidthRatios: [1, 2, 1, 1, 3, 1] }),
  Hours: times(13, (index) => START + index * 2 * HOUR),
  'Days, with the change to daylight saving time': times(7, (index) => new Date(2026, 2, 26 + index).getTime()),
  'Days of two months': times(60, (index) => new Date(2026, 2, 1 + index).getTime()),
  Months: times(14, (index) => new Date(2025, 9 + index, 1).getTime()),
  Years: times(9, (index) => new Date(2018 + index, 0, 1).getTime()),
  'Only days with data': times(5, (index) => new Date(2026, 2, 1 + index * index).getTime(), {
    timeAxisType: 'skipGaps',
  }),
  'Numbers, vertical': { position: 'left', dataMin: 0, dataMax: 221_000, title: 'Revenue' },
  'On the right': { position: 'right', dataMin: 0, dataMax: 9, title: 'Deals won' },
  'Groups, vertical': groups(STAGES, { position: 'left' }),
  'Many groups, vertical': groups(CUSTOMERS, { position: 'left' }),
  'Groups in groups, vertical': groups(quarters, { position: 'left' }),
  'Months, vertical': times(14, (index) => new Date(2025, 9 + index, 1).getTime(), { position: 'left' }),
  'Around a circle': groups(MONTHS, { position: 'tangential', _radius: 70, startGroupOffset: 0, endGroupOffset: 1 }),
  'Along a radius': { position: 'radial', _radius: 70, dataMin: 0, dataMax: 87, polarGridShape: 'circle' },
};

const HEIGHT = 200;
const labelStyle = new CSSStyle('font-size: 12px; color: var(--ink-2)');

/** Draws the axis with its gridlines, next to an empty plot area. */
function draw(context: Context, options: AxisOptions, width: number): void {
  const { position } = options;
  const isHorizontal = position === 'top' || position === 'bottom';
  const axis = new Axis(context);
  context.getStage().addChild(axis);
  // The tick label is merged and not replaced, so a sample's own setting, such as the rotation,
  // survives next to the shared style.
  const styled: AxisOptions = {
    ...options,
    titleStyle: new CSSStyle('font-size: 12px; font-weight: 600; color: var(--ink-2)'),
    tickLabel: { ...options.tickLabel, style: labelStyle },
    groupSeparators: { color: 'var(--line)' },
    leftBuffer: 10,
    rightBuffer: 10,
  };
  const isPolar = position === 'radial' || position === 'tangential';
  // A width of 600 leaves an area of 560 by 184.
  const area = new Rectangle(20, 8, width - 40, HEIGHT - 16);
  // A horizontal axis is offered at most 60 percent of the height, 110.4 of 184, so that long
  // labels leave room for the plot.
  const size = axis.getPreferredSize(styled, area.w, isHorizontal ? 0.6 * area.h : area.h);
  // Polar axes take the whole area. A horizontal axis takes the full width and its preferred
  // height; a vertical one takes the full height and its preferred width, capped at 40 percent:
  // 224 of 560.
  const [w, h] = isPolar
    ? [area.w, area.h]
    : isHorizontal
      ? [area.w, size.h]
      : [Math.min(size.w, 0.4 * area.w), area.h];
  // Only an axis on the right is moved across, so that its outer edge meets the edge of the area.
  const x = position === 'right' ? area.x + area.w - w : area.x;
  const y = isHorizontal ? area.y + area.h - h : area.y;
  axis.setTranslate(x, y);
  axis.render(styled, w, h);
  // The straight gridlines below make no sense for an axis around a circle or along a radius.
  if (isPolar) return;
  const gap = 8;
  // The ticks are known only after rendering. Their coordinates count from the axis's own origin,
  // so x or y is added to reach the stage, where the lines are placed.
  for (const coord of axis.getInfo()?.getMajorTickCoords() ?? []) {
    // Each line crosses the plot area and stops 8 units short of the axis, on whichever side the
    // axis lies.
    const line = isHorizontal
      ? new Line(context, x + coord, area.y, x + coord, y - gap)
      : position === 'right'
        ? new Line(context, area.x, y + coord, x - gap, y + coord)
        : new Line(context, x + w + gap, y + coord, area.x + area.w, y + coord);
    line.setStroke(new Stroke('var(--line)'));
    context.getStage().addChild(line);
  }
}

export const piece: Piece = {
  title: 'Axes',
  render(host) {
    const contexts = Object.entries(samples).map(([name, options]) => {
      const drawing = make('div', { className: 'axis-sample' });
      // The element is attached before it is measured, because the computed direction and
      // clientWidth below need it in the page.
      host.append(make('h3', {}, name), drawing);
      const context = new Context(drawing);
      const isReversed = getComputedStyle(drawing).direction === 'rtl';
      context.setReadingDirection(isReversed ? 'rtl' : 'ltr');
      const mirrored = { left: 'right', right: 'left' } as const;
      const { position } = options;
      const isSide = position === 'left' || position === 'right';
      // A swapped side goes into a copy, since the samples are shared by all renders.
      draw(context, isReversed && isSide ? { ...options, position: mirrored[position] } : options, drawing.clientWidth);
      return context;
    });
    // Each sample has its own context, so cleaning up means destroying every one of them.
    return () => {
      for (const context of contexts) context.destroy();
    };
  },
};
