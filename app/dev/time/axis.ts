/*
 * Draws time axes without a chart around them: a year that reacts to the user, a horizontal band
 * for each entry of `axisSamples`, and three of these entries again as vertical columns.
 * Everything passes through `draw`, which appends an element, creates a context for it and lets a
 * callback add the content. The contexts are collected, and the function that `render` returns
 * destroys them.
 */
import { Context } from 'kxs/kxplx-toolkit';
import {
  createScaleConverters,
  createVerticalScaleConverters,
  TimeAxis,
  type TimeAxisOptions,
} from 'kxs/kxtimeaxis-toolkit';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { Plan } from './samples/plan.ts';
import './axis.css';

const DAY = 86_400_000;
const SHIFT = DAY / 3;
/**
 * `toReversed` returns a copy. Reversing in place would change the array that belongs to
 * `TimeAxis`.
 */
const ALL_SCALES = TimeAxis.VALID_SCALES.toReversed();

/**
 * Months count from zero, as in `Date`, so `at(2026, 2, 29)` is midnight on March 29 in the user's
 * time zone.
 */
const at = (...[year, month, ...others]: [number, number, ...number[]]) => new Date(year, month, ...others).getTime();

/** Scale with three shifts a day. The first one starts at midnight in the user's time zone. */
const shifts = {
  name: 'shifts',
  // The hour on the clock selects the name: 0 to 7 give index 0, 8 to 15 give 1, and 16 to 23 give
  // 2.
  formatter: (date: string) => ['Night', 'Early', 'Late'][Math.floor(new Date(date).getHours() / 8)] ?? '',
  getInterval(time: number) {
    const midnight = new Date(time).setHours(0, 0, 0, 0);
    // Shifts are counted in elapsed time since midnight. A day on which the clocks go back has 25
    // hours, and its last hour would give index 3, so the index is limited to 2.
    const start = midnight + Math.min(2, Math.floor((time - midnight) / SHIFT)) * SHIFT;
    // The last shift ends at midnight, even if the clocks change on that day.
    const end = start + SHIFT < midnight + 2.5 * SHIFT ? start + SHIFT : new Date(midnight).setHours(24, 0, 0, 0);
    // On a day with 23 hours, the first two shifts end 8 and 16 hours after midnight, both below
    // the limit of 20. The third would end after 24, so it takes the next midnight instead and
    // lasts 7 hours.
    return [start, end] as const;
  },
};

/** Some samples show the clock changes in Europe, on March 29 and October 25. */
const axisSamples: Readonly<Record<string, TimeAxisOptions>> = {
  Seconds: { scale: 'seconds', start: at(2026, 2, 2, 9, 59, 58), end: at(2026, 2, 2, 10, 0, 2) },
  Minutes: { scale: 'minutes', start: at(2026, 2, 2, 9, 58), end: at(2026, 2, 2, 10, 3) },
  'Hours, when the clocks go forward': { scale: 'hours', start: at(2026, 2, 29), end: at(2026, 2, 29, 7) },
  'Hours, when the clocks go back': { scale: 'hours', start: at(2026, 9, 25), end: at(2026, 9, 25, 6) },
  'Days with a reference line': {
    scale: 'days',
    start: at(2026, 2, 27),
    end: at(2026, 3, 2),
    _referenceObjects: {
      referenceObjects: [{ value: at(2026, 2, 29, 12), label: 'Today', svgStyle: 'stroke: var(--accent)' }],
    },
  },
  'Weeks that start on Monday': { scale: 'weeks', start: at(2026, 2, 2), end: at(2026, 3, 6) },
  'Weeks without enough space for their labels': { scale: 'weeks', start: at(2026, 0, 1), end: at(2026, 6, 1) },
  Months: { scale: 'months', start: at(2026, 0, 15), end: at(2026, 4, 1) },
  Quarters: { scale: 'quarters', start: at(2026, 0, 1), end: at(2027, 0, 1) },
  Years: { scale: 'years', start: at(2024, 0, 1), end: at(2029, 0, 1) },
  'Shifts with centered labels': {
    scale: shifts,
    start: at(2026, 2, 28),
    end: at(2026, 2, 30),
    _scaleLabelPosition: { shifts: 'center' },
  },
};

const planOptions = {
  start: at(2026, 0, 1),
  end: at(2027, 0, 1),
  viewportStart: at(2026, 2, 27),
  viewportEnd: at(2026, 3, 2),
  minorAxis: { scale: 'days' as const, zoomOrder: ALL_SCALES },
  scrollbars: { horizontal: 'on' as const },
  translations: { tooltipZoomIn: 'Zoom in', tooltipZoomOut: 'Zoom out' },
  visits: Array.from({ length: 120 }, (_, index) => {
    // `Date` carries surplus days into later months: index 119 asks for January 359, which is
    // December 25. Visits last at most six shifts, or 48 hours, and start about three days apart,
    // so they don't overlap.
    const start = at(2026, 0, 2 + index * 3, 9 + (index % 5));
    return { start, end: start + (1 + (index % 6)) * SHIFT };
  }),
};

export const piece: Piece = {
  title: 'Time axes',
  render(host) {
    const contexts: Context[] = [];
    const draw = (parent: HTMLElement, className: string, render: (context: Context, width: number) => void) => {
      const drawing = make('div', { className: `time-sample kx-plxbase ${className}` });
      parent.append(drawing);
      const context = new Context(drawing);
      // The direction is read from the computed style, so the element must already be in the
      // document and inherit it from the page.
      context.setReadingDirection(getComputedStyle(drawing).direction === 'rtl' ? 'rtl' : 'ltr');
      contexts.push(context);
      render(context, drawing.clientWidth);
    };
    const log = make('output', {});
    host.append(make('h3', {}, 'A year that can be zoomed and panned'));
    draw(host, 'time-plan', (context, width) => {
      const sample = new Plan(context, (event) => {
        if (event.type === 'viewportChange' && 'minorAxisScale' in event) {
          log.textContent = `${event.minorAxisScale}, ${event.viewportStart} to ${event.viewportEnd}`;
        }
      });
      context.getStage().addChild(sample);
      // The tab index lets users reach the drawing with the keyboard.
      context.getContainer().tabIndex = 0;
      context.setAriaRole('application');
      context.setAriaLabel('Visits of the year');
      context.setKeyboardFocusArray([sample]);
      sample.render(planOptions, width, 180);
    });
    host.append(log);

    for (const [name, options] of Object.entries(axisSamples)) {
      host.append(make('h3', {}, name));
      draw(host, 'time-band', (context, width) => {
        const axis = new TimeAxis(context);
        context.getStage().addChild(axis);
        // The week starts on day 1, counted from Sunday as 0, which the sample "Weeks that start
        // on Monday" relies on.
        const _resources = { converter: createScaleConverters(), firstDayOfWeek: 1 };
        axis.render({ ...options, _resources }, width, 26);
      });
    }

    const columns = make('div', { className: 'time-columns' });
    host.append(make('h3', {}, 'Vertical'), columns);
    // These names have to match keys of `axisSamples`. The compiler doesn't notice a wrong one,
    // and its axis would get neither a scale nor dates.
    for (const name of ['Minutes', 'Days with a reference line', 'Months']) {
      draw(columns, 'time-column', (context) => {
        const axis = new TimeAxis(context);
        context.getStage().addChild(axis);
        const _resources = { converterVert: createVerticalScaleConverters() };
        axis.render({ ...axisSamples[name], orientation: 'vertical', _resources }, 0, 260);
      });
    }
    return () => {
      for (const context of contexts) context.destroy();
    };
  },
};
