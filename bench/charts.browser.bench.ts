/*
 * Compares the time that two chart libraries need to draw a chart, change its data and pan it.
 * Each sample describes the same data for both sides, and `makeOurs` and `makeTheirs` turn it into
 * a `Drawing` with the same operations. The loop at the end registers three measurements per
 * sample. The round number selects the data, so a drawing with another round has different values.
 * Both sides finish their rendering synchronously while panning, so the time doesn't depend on the
 * refresh rate of the screen.
 */
import { BarChart, LineChart, ScatterChart } from 'echarts/charts';
import { DataZoomComponent, GridComponent, LegendComponent } from 'echarts/components';
import * as echarts from 'echarts/core';
import { SVGRenderer } from 'echarts/renderers';
import { Chart, type ChartOptions } from 'kxs/kxchart-toolkit';
import { Context } from 'kxs/kxplx-toolkit';
import { cleanUp, type Drawn, height, makeHost, show, width } from './drawings.ts';
import { measure } from './harness.ts';
import 'app/theme/index.css';

// The core of ECharts has no chart types, components or renderers of its own, so everything that
// the samples use must be registered before the first `init`.
echarts.use([BarChart, LineChart, ScatterChart, GridComponent, LegendComponent, DataZoomComponent, SVGRenderer]);

const moveCount = 5;
/**
 * In percent. It shows the middle half, like the viewports on our side: for 12 groups, these go
 * from 3 to 9.
 */
const visibleRange = { start: 25, end: 75 };

/** Returns a point on a wave with noise. It only depends on the index and the round. */
const wave = (index: number, round: number) =>
  Math.round(400 + 300 * Math.sin(index / 60 + round) + ((index * 7919) % 101));
const upTo = (count: number) => [...Array(count).keys()];

/** The same chart, drawn by our library and by the one that we compare it with. */
interface ChartSample {
  readonly name: string;
  readonly ours: (round: number) => ChartOptions;
  readonly theirs: (round: number) => echarts.EChartsCoreOption;
}

const grouped = (name: string, type: 'bar' | 'line', groups: number, series: number): ChartSample => {
  const names = upTo(groups).map((group) => `Group ${group}`);
  // Gives each series its own points on the wave. With 4 series, series 1 has the indexes 1, 5, 9
  // and so on, so no two series share a point.
  const valuesOf = (at: number, round: number) => upTo(groups).map((group) => wave(group * series + at, round));
  return {
    name,
    ours: (round) => ({
      type,
      groups: names,
      series: upTo(series).map((at) => ({ id: `Series ${at}`, items: valuesOf(at, round) })),
      xAxis: { viewportMin: groups / 4, viewportMax: (groups * 3) / 4 },
    }),
    theirs: (round) => ({
      xAxis: { type: 'category', data: names },
      yAxis: {},
      series: upTo(series).map((at) => ({ type, name: `Series ${at}`, symbol: 'none', data: valuesOf(at, round) })),
    }),
  };
};

/**
 * The remainders keep x within 0 to 100, y within 0 to 96 and z within 1 to 90. Index 3 in round 1
 * gives 11, 62 and 88. Only x depends on the round, so a change moves the bubbles sideways.
 */
const bubbleAt = (index: number, round: number) =>
  [(index * 37 + round) % 101, (index * 53) % 97, 1 + ((index * 29) % 90)] as const;

const samples: readonly ChartSample[] = [
  grouped('a bar chart of 12 x 4', 'bar', 12, 4),
  grouped('a line of 5,000 points', 'line', 5000, 1),
  {
    name: 'a bubble chart of 1,000',
    ours: (round) => ({
      type: 'bubble',
      groups: upTo(1000).map(String),
      series: [
        {
          id: 'Accounts',
          items: upTo(1000).map((index) => {
            const [x, y, z] = bubbleAt(index, round);
            return { x, y, z };
          }),
        },
      ],
      xAxis: { viewportMin: 25, viewportMax: 75 },
    }),
    theirs: (round) => ({
      xAxis: {},
      yAxis: {},
      series: [
        {
          type: 'scatter',
          name: 'Accounts',
          // The root makes the area, not the diameter, grow roughly with the value: 1 gives a size
          // of 10, and 81 gives 42.
          symbolSize: ([, , z]: readonly number[]) => 6 + Math.sqrt(z ?? 0) * 4,
          data: upTo(1000).map((index) => [...bubbleAt(index, round)]),
        },
      ],
    }),
  },
];

interface Drawing extends Drawn {
  /** Pans in several steps, one per frame, like a drag. */
  pan(): void;
}

/** Replaces requestAnimationFrame, so that frames run immediately instead of waiting for the screen. */
function captureFrames(): { run(): void; end(): void } {
  const originalRequest = window.requestAnimationFrame;
  let pendingCallbacks: FrameRequestCallback[] = [];
  // `push` returns the new length, which serves as the number that a request has to return.
  window.requestAnimationFrame = (callback) => pendingCallbacks.push(callback);
  const run = () => {
    const callbacks = pendingCallbacks;
    // The list is exchanged before the callbacks run. A callback that requests another frame then
    // waits for the next `run`; in the same list, it would extend the loop without end.
    pendingCallbacks = [];
    for (const callback of callbacks) callback(performance.now());
  };
  return {
    run,
    end: () => {
      window.requestAnimationFrame = originalRequest;
    },
  };
}

function makeOurs({ ours }: ChartSample): Drawing {
  const host = makeHost();
  const context = new Context(host);
  const chart = new Chart(context);
  context.getStage().addChild(chart);
  const withoutAnimation = {
    animationOnDisplay: 'none',
    animationOnDataChange: 'none',
    zoomAndScroll: 'live',
  } as const;
  return {
    draw: (round) => chart.render({ ...withoutAnimation, ...ours(round) }, width, height),
    pan: () => {
      // Frames are only captured during the pan. `end` has to follow, because otherwise the page
      // would keep collecting callbacks that nobody runs.
      const frames = captureFrames();
      const fire = (type: string, clientX: number) => {
        // The drag starts on whatever is drawn at that point, as with a real mouse, and on the
        // host if nothing is there. The moves go to the document.
        const target = type === 'mousedown' ? (document.elementFromPoint(clientX, 30) ?? host) : document;
        target.dispatchEvent(new MouseEvent(type, { bubbles: true, buttons: 1, clientX, clientY: 30 }));
      };
      fire('mousedown', 200);
      for (let move = 1; move <= moveCount; move++) {
        // The pointer moves left by 5 pixels per step, from 195 to 175, which pulls later values
        // into view.
        fire('mousemove', 200 - 5 * move);
        frames.run();
        // Reading a position forces the browser to calculate the layout now, so each step includes
        // that cost. The other side does the same.
        host.querySelector('text')?.getBoundingClientRect();
      }
      frames.end();
    },
    end: () => {
      chart.destroy();
      context.destroy();
      host.remove();
    },
  };
}

function makeTheirs({ theirs }: ChartSample): Drawing {
  const host = makeHost();
  const chart = echarts.init(host, null, { renderer: 'svg', width, height });
  const fixedOptions = { animation: false, legend: { bottom: 0 }, dataZoom: [{ type: 'inside', ...visibleRange }] };
  return {
    draw: (round) => {
      chart.setOption({ ...fixedOptions, ...theirs(round) });
      // Draws immediately. Otherwise the renderer would wait for the next animation frame, and the
      // measurement would miss the work.
      chart.getZr().flush();
    },
    pan: () => {
      for (let move = 1; move <= moveCount; move++) {
        chart.dispatchAction({
          type: 'dataZoom',
          start: visibleRange.start + move / 2,
          end: visibleRange.end + move / 2,
        });
        chart.getZr().flush();
        host.querySelector('text')?.getBoundingClientRect();
      }
    },
    end: () => {
      chart.dispose();
      host.remove();
    },
  };
}

for (const picture of samples) {
  const prepare = (side: 'work' | 'baseline') => (side === 'work' ? makeOurs : makeTheirs)(picture);
  // For changes and pans, the chart goes through `show` during the preparation, so only the first
  // measurement includes creating the picture from nothing.
  const prepareDrawn = (side: 'work' | 'baseline') => show(prepare(side));
  const draw = (drawn: Drawing) => {
    drawn.draw(1);
    // Reading the height makes the browser calculate the layout of the new picture within the
    // measured time.
    return document.body.offsetHeight;
  };
  const pan = (drawn: Drawing) => drawn.pan();
  measure({ name: `charts/draw ${picture.name}`, prepare, work: draw, baseline: draw, cleanUp, goal: 1 });
  measure({
    name: `charts/change ${picture.name}`,
    prepare: prepareDrawn,
    work: draw,
    baseline: draw,
    cleanUp,
    goal: 1,
  });
  measure({ name: `charts/pan ${picture.name}`, prepare: prepareDrawn, work: pan, baseline: pan, cleanUp, goal: 1 });
}
