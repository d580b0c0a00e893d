/*
 * Compares treemaps and sunbursts of the toolkit with those of ECharts, for a first drawing, a
 * change of data and drilling into a branch. Two sets of rows with the same ids but different
 * sizes are created once, while the module loads. Each side converts them to its own node format
 * during the drawing, so that cost counts for both. The loop at the end registers the three
 * measurements for each kind of chart.
 */
import { SunburstChart, TreemapChart } from 'echarts/charts';
import * as echarts from 'echarts/core';
import { SVGRenderer } from 'echarts/renderers';
import { Context } from 'kxs/kxplx-toolkit';
import { Sunburst, Treemap, type TreeNodeOptions } from 'kxs/kxplx-treeview';
import { cleanUp, type Drawn, height, makeHost, show, width } from './drawings.ts';
import { measure } from './harness.ts';
import 'app/theme/index.css';

echarts.use([TreemapChart, SunburstChart, SVGRenderer]);

/**
 * 50 branches with 99 leaves each make 4,950 leaves, and 5,000 nodes together with the branches.
 */
const [groups, leaves] = [50, 99];
const colors = ['#5b8bbd', '#9a8330', '#8a2a5e', '#2b7049', '#5d4fb3'];
const upTo = (count: number) => [...Array(count).keys()];

interface Row {
  readonly id: string;
  readonly label: string;
  readonly value: number;
  readonly color: string;
  readonly rows: readonly Row[];
}

/** Creates about 5,000 rows. Their sizes change with each round. */
const createRows = (round: number): readonly Row[] =>
  upTo(groups).map((group) => {
    const color = colors[group % colors.length] ?? '';
    const rows = upTo(leaves).map((at) => {
      // Values lie between 10 and 409 and are the same in each run. Leaf 1 of group 0 gets 329 in
      // round 0 and 152 in round 1. Ids don't depend on the round, so a chart can match old and
      // new nodes.
      const value = 10 + (((group * leaves + at + round * 17) * 7919) % 400);
      return { id: `${group}/${at}`, label: `Customer ${at}`, value, color, rows: [] };
    });
    // A branch is exactly as large as its leaves together.
    const value = rows.reduce((sum, row) => sum + row.value, 0);
    return { id: `${group}`, label: `Branch ${group}`, value, color, rows };
  });

const rounds = [createRows(0), createRows(1)];
const rowsOf = (round: number) => rounds[round] ?? [];
/**
 * The recursion ends at the leaves, whose `rows` are empty. They get an empty list of nodes here,
 * but no `children` at all in `toTheirs`.
 */
const toOurs = (rows: readonly Row[]): readonly TreeNodeOptions[] =>
  rows.map(({ rows: below, ...row }) => ({ ...row, nodes: toOurs(below) }));
const toTheirs = (rows: readonly Row[]): readonly object[] =>
  rows.map(({ id, label: name, value, color, rows: below }) => ({
    id,
    name,
    value,
    itemStyle: { color },
    ...(below.length > 0 && { children: toTheirs(below) }),
  }));

type Kind = 'treemap' | 'sunburst';

interface Drawing extends Drawn {
  drill(id: string): void;
}

function makeOurs(kind: Kind): Drawing {
  const host = makeHost();
  const context = new Context(host);
  const view = kind === 'treemap' ? new Treemap(context) : new Sunburst(context);
  context.getStage().addChild(view);
  return {
    draw: (round) => view.render({ nodes: toOurs(rowsOf(round)) }, width, height),
    // Drilling is another `render` with a root node, so all rows of round 0 are converted again.
    // ECharts gets an action for it and keeps its data.
    drill: (rootNode) => view.render({ nodes: toOurs(rowsOf(0)), rootNode }, width, height),
    end: () => {
      view.destroy();
      context.destroy();
      host.remove();
    },
  };
}

function makeTheirs(kind: Kind): Drawing {
  const host = makeHost();
  const chart = echarts.init(host, null, { renderer: 'svg', width, height });
  return {
    draw: (round) => {
      const look = kind === 'treemap' ? { upperLabel: { show: true, height: 22 } } : { radius: [0, '100%'] };
      chart.setOption({ animation: false, series: [{ type: kind, ...look, data: toTheirs(rowsOf(round)) }] });
      // Paints now instead of in a later frame, so that the work falls into the measured time.
      chart.getZr().flush();
    },
    drill: (targetNodeId) => {
      // The name of the action is built from the kind, as in `treemapRootToNode`, so kinds must be
      // spelled like the series types of ECharts.
      chart.dispatchAction({ type: `${kind}RootToNode`, seriesIndex: 0, targetNodeId });
      chart.getZr().flush();
    },
    end: () => {
      chart.dispose();
      host.remove();
    },
  };
}

for (const kind of ['treemap', 'sunburst'] as const) {
  const prepare = (side: 'work' | 'baseline') => (side === 'work' ? makeOurs : makeTheirs)(kind);
  const prepareDrawn = (side: 'work' | 'baseline') => show(prepare(side));
  const layOut = (work: (drawn: Drawing) => void) => (drawn: Drawing) => {
    work(drawn);
    return document.body.offsetHeight;
  };
  // Draws round 1 in both measurements that use it. On a fresh chart this is the first drawing,
  // and on a prepared one it changes what is there.
  const draw = layOut((drawn) => drawn.draw(1));
  // The id of a branch, "Branch 7", not of a leaf, whose ids contain a slash.
  const drill = layOut((drawn) => drawn.drill('7'));
  const name = `a ${kind} of 5,000 nodes`;
  measure({ name: `treeview/draw ${name}`, prepare, work: draw, baseline: draw, cleanUp, goal: 1 });
  measure({ name: `treeview/change ${name}`, prepare: prepareDrawn, work: draw, baseline: draw, cleanUp, goal: 1 });
  measure({
    name: `treeview/drill into ${name}`,
    prepare: prepareDrawn,
    work: drill,
    baseline: drill,
    cleanUp,
    goal: 1,
  });
}
