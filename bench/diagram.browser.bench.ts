import { GraphChart } from 'echarts/charts';
import * as echarts from 'echarts/core';
import { SVGRenderer } from 'echarts/renderers';
import { Diagram, type DiagramLayoutContext } from 'kxs/kxdiagram';
import { Context } from 'kxs/kxplx-toolkit';
import { cleanUp, type Drawn, height, makeHost, show, width } from './drawings.ts';
import { measure } from './harness.ts';
import 'app/theme/index.css';

echarts.use([GraphChart, SVGRenderer]);

/** Number of nodes, and how many of them are in a container that is opened. */
const [nodeCount, containedCount] = [1000, 40];

const nodes = [...Array(nodeCount).keys()].map((index) => ({
  id: String(index),
  label: `Place ${index}`,
  x: (index % 40) * 60,
  y: Math.floor(index / 40) * 40 + ((index * 7) % 20),
}));
const links = nodes.flatMap(({ id }, index) =>
  [1, 41].map((step) => ({ id: `${id} ${step}`, startNode: id, endNode: String((index * step + step) % nodeCount) })),
);
const [contained, freeNodes] = [nodes.slice(0, containedCount), nodes.slice(containedCount)];
const containedIds = new Set(contained.map(({ id }) => id));

interface ExpandableDiagram extends Drawn {
  open(): void;
}

/** Positions nodes by their data, as an application would. */
function layOut(layout: DiagramLayoutContext): void {
  const positionOf = (id: unknown) => nodes[Number(id)] ?? { x: 0, y: 0 };
  for (let index = 0; index < layout.getNodeCount(); index++) {
    const node = layout.getNodeByIndex(index);
    const { x, y } = positionOf(node?.getId());
    node?.setPosition({ x, y });
    node?.setLabelPosition({ x: x + 12, y: y - 2 });
    for (const child of node?.getChildNodes() ?? []) child.setPosition(positionOf(child.getId()));
  }
  for (let index = 0; index < layout.getLinkCount(); index++) {
    const link = layout.getLinkByIndex(index);
    const [start, end] = [positionOf(link?.getStartId()), positionOf(link?.getEndId())];
    link?.setPoints([start.x + 5, start.y + 5, end.x + 5, end.y + 5]);
  }
}

function makeOurs(hasContainer: boolean): ExpandableDiagram {
  const host = makeHost();
  const context = new Context(host);
  const diagram = new Diagram(context);
  context.getStage().addChild(diagram);
  const visibleNodes = hasContainer ? [{ id: 'container', nodes: contained }, ...freeNodes] : nodes;
  return {
    draw: () =>
      diagram.render({ nodes: visibleNodes, links, layout: layOut, panning: 'auto', zooming: 'auto' }, width, height),
    open: () => diagram.expand('container'),
    end: () => {
      diagram.destroy();
      context.destroy();
      host.remove();
    },
  };
}

function makeTheirs(hasContainer: boolean): ExpandableDiagram {
  const host = makeHost();
  const chart = echarts.init(host, null, { renderer: 'svg', width, height });
  const draw = (isOpen: boolean) => {
    const data = isOpen ? nodes : [{ id: 'container', label: 'Container', x: 0, y: 0 }, ...freeNodes];
    const endOf = (id: string) => (isOpen || !containedIds.has(id) ? id : 'container');
    chart.setOption({
      animation: false,
      series: [
        {
          type: 'graph',
          layout: 'none',
          roam: true,
          symbolSize: 10,
          label: { show: true, position: 'right' },
          data: data.map(({ id, label, x, y }) => ({ id, name: label, x, y })),
          links: links.map(({ startNode, endNode }) => ({ source: endOf(startNode), target: endOf(endNode) })),
        },
      ],
    });
    chart.getZr().flush();
  };
  return {
    draw: () => draw(!hasContainer),
    open: () => draw(true),
    end: () => {
      chart.dispose();
      host.remove();
    },
  };
}

const makeDiagram = (side: 'work' | 'baseline', hasContainer: boolean) =>
  (side === 'work' ? makeOurs : makeTheirs)(hasContainer);

measure({
  name: 'diagram/draw 1,000 nodes and 2,000 links',
  prepare: (side) => makeDiagram(side, false),
  work: (drawn) => [drawn.draw(0), document.body.offsetHeight],
  baseline: (drawn) => [drawn.draw(0), document.body.offsetHeight],
  cleanUp,
  goal: 1,
});

measure({
  name: 'diagram/open a container among 1,000 nodes',
  prepare: (side) => show(makeDiagram(side, true)),
  work: (drawn: ExpandableDiagram) => [drawn.open(), document.body.offsetHeight],
  baseline: (drawn: ExpandableDiagram) => [drawn.open(), document.body.offsetHeight],
  cleanUp,
  goal: 1,
});
