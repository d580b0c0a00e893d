import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Chart, type ChartOptions } from '../../ids/kxchart-toolkit.ts';
import { type ComponentEvent, Context, EventFactory } from '../../ids/kxplx-toolkit.ts';

let host: HTMLElement;
let context: Context;
const onEvent = vi.fn<(event: ComponentEvent) => void>();

const bars: ChartOptions = {
  type: 'bar',
  groups: ['Qualification', 'Site survey', 'Proposal', 'Negotiation'],
  series: [
    { id: 'hot', name: 'Hot', items: [21, 43, 40, 24] },
    { id: 'warm', name: 'Warm', items: [210, 130, 90, 50] },
  ],
};

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'Date'] });
  host = document.createElement('div');
  host.className = 'kx-plxbase';
  host.style.cssText = 'position: relative; width: 390px; height: 260px';
  document.body.append(host);
  context = new Context(host);
  onEvent.mockClear();
});

afterEach(() => {
  context.destroy();
  host.remove();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function draw(options: ChartOptions): Chart {
  const chart = new Chart(context, onEvent);
  context.getStage().addChild(chart);
  chart.render(options, 390, 260);
  return chart;
}

const eventsOf = (type: string) => onEvent.mock.calls.map(([event]) => event).filter((event) => event.type === type);

const readyCount = () => eventsOf('ready').length;

describe('a render', () => {
  it.each([{ frames: 0 }, { frames: 5 }])('is ready once when a newer one comes after $frames frames', ({ frames }) => {
    const chart = draw({ ...bars, animationOnDisplay: 'zoom', animationOnDataChange: 'alphaFade' });
    vi.advanceTimersByTime(16 * frames);
    expect(readyCount()).toBe(0);
    chart.render({ ...bars, animationOnDataChange: 'alphaFade' });
    expect(readyCount()).toBe(0);
    vi.advanceTimersByTime(1000);
    expect([readyCount(), chart.getNumChildren()]).toEqual([1, 1]);
  });

  it('shows a new size at once, with what the options were', () => {
    const chart = draw({ ...bars, animationOnDataChange: 'alphaFade' });
    chart.render(undefined, 300, 200);
    expect([readyCount(), chart.getNumChildren(), chart.getWidth()]).toEqual([2, 1, 300]);
    expect(chart.getOptions().groups).toEqual(bars.groups);
  });

  it('moves by the options that were in force until then', () => {
    const chart = draw(bars);
    chart.render({ ...bars, animationOnDataChange: 'alphaFade' });
    expect(readyCount()).toBe(2);
    chart.render(bars);
    expect(readyCount()).toBe(2);
    vi.advanceTimersByTime(1000);
    expect(readyCount()).toBe(3);
  });
});

describe('the range on show', () => {
  const line: ChartOptions = {
    type: 'line',
    title: { text: 'Visits' },
    zoomAndScroll: 'live',
    groups: Array.from({ length: 100 }, (_, index) => `Day ${index}`),
    series: [{ id: 'visits', items: Array.from({ length: 100 }, (_, index) => index % 10) }],
    xAxis: { viewportMin: 10, viewportMax: 30 },
  };
  const move = (subtype: 'panMove' | 'panEnd', step: number, total: number) =>
    EventFactory.newPanZoomEvent(subtype, {
      dxMin: step,
      dxMax: step,
      dyMin: 0,
      dyMax: 0,
      dxMinTotal: total,
      dxMaxTotal: total,
      dyMinTotal: 0,
      dyMaxTotal: 0,
    });
  const viewportOf = (chart: Chart) => [chart.xAxis?.getViewportMin(), chart.xAxis?.getViewportMax()];

  it('follows a finger once a frame, and only axes and plot area are drawn anew', () => {
    const chart = draw(line);
    const expected = chart.xAxis?.getUnboundedValAt(50) ?? 0;
    const title = [...host.querySelectorAll('text')].find((text) => text.textContent === 'Visits');
    const { xAxis, legend } = chart;
    chart.processEvent(move('panMove', 20, 20));
    chart.processEvent(move('panMove', 30, 50));
    expect(eventsOf('viewportChange')).toEqual([]);
    vi.advanceTimersToNextFrame();
    expect(eventsOf('viewportChange')).toMatchObject([{ complete: false }]);
    expect(viewportOf(chart)[0]).toBeCloseTo(expected);
    expect([title?.isConnected, chart.legend === legend, chart.xAxis === xAxis]).toEqual([true, true, false]);
    expect(readyCount()).toBe(1);
  });
});
