/*
 * Creates a diagram in which each region is a bar chart from a template. The expressions in the
 * template read the node's own members through `item.data`, so `series` and `groups` must have the
 * same names in both places.
 */
import 'kxs/kxchart';
import type { KxDiagramElement } from 'kxs/kxdiagram';
import { layOutContainers } from './layouts.ts';

const template = `<template slot="nodeContentTemplate" data-kx-as="item"
    data-kx-default-hover data-kx-default-selection data-kx-default-focus>
  <kx-chart class="diagram-figure" type="bar" series="[[item.data.series]]" groups="[[item.data.groups]]"
    x-axis.title="[[item.id]]"></kx-chart>
</template>`;

const orders: Readonly<Record<string, readonly number[]>> = {
  North: [12, 17, 9],
  East: [7, 11, 16],
  South: [20, 14, 17],
};

/** Creates a diagram of regions. Each node is a chart from an application's template. */
export function createFigures(isRightToLeft: () => boolean): KxDiagramElement {
  const diagram = document.createElement('kx-diagram');
  diagram.innerHTML = template;
  // A region becomes one series, whose numbers belong to the months at the same positions: North
  // has 12 in July.
  const nodes = Object.entries(orders).map(([name, items]) => ({
    id: name,
    shortDesc: name,
    series: [{ name, items }],
    groups: ['Jul', 'Aug', 'Sep'],
  }));
  return Object.assign(diagram, {
    nodes,
    panning: 'auto',
    zooming: 'auto',
    selectionMode: 'single',
    // Below a width of 600, the charts are stacked in one column. Otherwise, all three fit in one
    // row.
    layout: (context) => layOutContainers(context, context.getComponentSize().w < 600 ? 1 : 3, isRightToLeft()),
  } satisfies Partial<KxDiagramElement>);
}
