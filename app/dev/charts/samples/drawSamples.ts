/*
 * Draws toolkit charts straight into plain elements, one context per sample, and keeps the
 * contexts so that the returned function can destroy them.
 */
import { Chart, type ChartOptions } from 'kxs/kxchart-toolkit';
import { Context } from 'kxs/kxplx-toolkit';
import { make } from '../../make.ts';
import '../layout.css';

/** Draws the charts below each other, each with its name. Returns a function that removes them. */
export function drawSamples(host: HTMLElement, samples: Readonly<Record<string, ChartOptions>>): () => void {
  const contexts = Object.entries(samples).map(([name, options]) => {
    const drawing = make('div', { className: 'chart-layout-sample', tabIndex: 0 });
    // Must come before the direction and size are read: a detached element has a clientWidth of 0.
    // The host has to be in the document too.
    host.append(make('h3', {}, name), drawing);
    const context = new Context(drawing);
    context.setReadingDirection(getComputedStyle(drawing).direction === 'rtl' ? 'rtl' : 'ltr');
    const chart = new Chart(context);
    context.getStage().addChild(chart);
    chart.render(options, drawing.clientWidth, drawing.clientHeight);
    return context;
  });
  return () => {
    for (const context of contexts) context.destroy();
  };
}
