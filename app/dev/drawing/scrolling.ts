/*
 * Draws three ways of moving through more content than fits: a pane of rows, a bare scrollbar and
 * the overview of a year. Each drawing gets its own context, and an array collects them so that
 * the function returned by render can destroy them all. The scrollbar and the overview report to
 * one listener, which writes the latest event into the output below the drawings.
 */
import { Overview, type OverviewOptions } from 'kxs/kxplx-overview';
import * as toolkit from 'kxs/kxplx-toolkit';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './scrolling.css';

const STAGES = ['Qualification', 'Site survey', 'Proposal', 'Negotiation', 'Legal review', 'Order', 'Delivery'];
/**
 * ROW is the distance from one row to the next; the rectangle is 4 lower, which leaves the gap.
 * Seven rows end at 8 + 6 * 36 + 32 = 256, so they overflow the pane, which is 180 high.
 */
const [ROW, EDGE] = [36, 8];
const DAY = 86_400_000;

/**
 * Formats in UTC because the times are made with Date.UTC. In a time zone west of it, the first of
 * April would otherwise read "Mar".
 */
const monthOf = (time: number) => new Date(time).toLocaleDateString('en', { month: 'short', timeZone: 'UTC' });

/** Overview of a year, with the visits to a customer. */
class Visits extends Overview {
  /**
   * The spread comes first, so the ticks and the range set here replace any that the base class
   * returns.
   */
  protected override Parse(options: OverviewOptions) {
    // Months count from zero, so these are the starts of January, April, July and October.
    const months = [0, 3, 6, 9].map((month) => Date.UTC(2026, month, 1));
    return {
      ...super.Parse(options),
      timeAxisInfo: { ticks: months.map((time) => ({ time, label: monthOf(time) })) },
      formattedTimeRanges: [{ rs: Date.UTC(2026, 6, 10), re: Date.UTC(2026, 7, 20), c: 'var(--wait)' }],
    };
  }
}

function addRows(pane: toolkit.SimpleScrollableContainer, width: number): void {
  const context = pane.getCtx();
  for (const [index, stage] of STAGES.entries()) {
    const row = new toolkit.Rect(context, EDGE, EDGE + index * ROW, width - 2 * EDGE, ROW - 4);
    row.setCornerRadius(4).setSolidFill('var(--accent-soft)');
    // The anchor is the middle of the rectangle: the first one reaches from 8 to 40, and 8 + 18 -
    // 2 is 24.
    const text = new toolkit.OutputText(context, stage, width / 2, EDGE + index * ROW + ROW / 2 - 2);
    text.alignCenter();
    text.alignMiddle();
    text.setSolidFill('var(--ink)');
    pane.getScrollingPane().addChild(row);
    pane.getScrollingPane().addChild(text);
  }
  pane.prepareContentPane();
}

export const piece: Piece = {
  title: 'Scrollbars and overviews',
  render(host) {
    const log = make('output', {});
    const contexts: toolkit.Context[] = [];
    // The element joins the host before its direction and width are read, as a detached element
    // has no computed direction and a width of 0.
    const draw = (title: string, className: string, drawContent: (context: toolkit.Context, width: number) => void) => {
      const drawing = make('div', { className });
      host.append(make('h3', {}, title), drawing);
      const context = new toolkit.Context(drawing);
      context.setReadingDirection(getComputedStyle(drawing).direction === 'rtl' ? 'rtl' : 'ltr');
      contexts.push(context);
      drawContent(context, drawing.clientWidth);
    };
    const logEvent = (event: toolkit.ComponentEvent) => {
      if (event.type === 'overview') log.textContent = `${event.subtype} ${monthOf(event.newX1 ?? 0)}`;
      if (event.type === 'plxSimpleScrollbar') log.textContent = `${event.subtype} ${Math.round(event.newMin)}`;
    };
    draw('A scrollable pane', 'scrolling-sample', (context, width) => {
      const pane = new toolkit.SimpleScrollableContainer(context, width, 180, 'always');
      context.getStage().addChild(pane);
      addRows(pane, width);
    });
    draw('A scrollbar', 'scrolling-sample-low', (context, width) => {
      const bar = new toolkit.SimpleScrollbar(context, logEvent);
      context.getStage().addChild(bar);
      bar.setTranslate(EDGE, 24);
      // draw sets the reading direction before it calls this function, so it is already known
      // here.
      const isReversed = toolkit.Agent.isRightToLeft(context);
      const colors = { color: 'var(--edge)', backgroundColor: 'var(--sky-2)' };
      bar.render({ min: 0, max: 1000, isHorizontal: true, isReversed, ...colors }, width - 2 * EDGE, 6);
      bar.setViewportRange(200, 450);
    });
    draw('An overview of a year, with some weeks selected', 'scrolling-sample-low', (context, width) => {
      const strip = new Visits(context, logEvent);
      context.getStage().addChild(strip);
      const [xMin, xMax] = [Date.UTC(2026, 0, 1), Date.UTC(2027, 0, 1)];
      const x1 = Date.UTC(2026, 3, 1);
      // Adding fixed days works because UTC has no clock changes: 1 April plus 75 days is 15 June.
      strip.render({ xMin, xMax, x1, x2: x1 + 75 * DAY, currentTime: Date.UTC(2026, 9, 1) }, width, 64);
    });
    host.append(log);
    return () => {
      for (const context of contexts) context.destroy();
    };
  },
};
