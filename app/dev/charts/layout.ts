/*
 * Describes charts that put the layout to the test: long names, titles, second axes, legends,
 * crowded groups and a chart without data. It's data only; measuring and drawing are left to
 * `drawSamples`, which gets the whole table. In the series of plain numbers, an item belongs to
 * the group at the same position, so both lists have to keep the same length.
 */
import type { ChartOptions } from 'kxs/kxchart-toolkit';
import type { Piece } from '../piece.ts';
import { drawSamples } from './samples/drawSamples.ts';

/**
 * Six names, so each series over these groups has six items. The data cursor refers to "Jan" by
 * its name and to 140, which is the value of "This year" at that position; a change to the month
 * or the number has to be made in both places.
 */
const months = ['Oct', 'Nov', 'Dec', 'Jan', 'Feb', 'Mar'];
/**
 * The last name is far longer than the others, so the space for labels beside the bars can't be
 * judged by the first ones.
 */
const stages = ['Qualification', 'Site survey', 'Proposal', 'Negotiation with the board of directors'];
/**
 * Names tie some options to the series: `hiddenCategories` has to repeat "Cool" exactly. With that
 * series hidden, the longest stack, "Website", adds up to 6 + 9 = 15 and not 18. Revenue goes to
 * the second axis because it reaches 165,000 while the deals stay below 10, and on a shared axis
 * their bars would be too short to see. Computed items are repeatable: the legend sample gives
 * "North" 2, 7, 4 and "East" 3, 6, 5, and the 40 customers get remainders from 0 to 22, beginning
 * with 0, 7, 14, 21, 5.
 */
const samples: Readonly<Record<string, ChartOptions>> = {
  'Long names beside bars': {
    type: 'bar',
    orientation: 'horizontal',
    groups: stages,
    series: [{ id: 'amount', name: 'Amount', items: [215_000, 432_000, 396_000, 242_000] }],
  },
  'Stacked, with an axis title': {
    type: 'bar',
    orientation: 'horizontal',
    stack: 'on',
    groups: ['Website', 'Trade fair', 'Partner', 'Service engineer'],
    yAxis: { title: 'Leads' },
    hideAndShowBehavior: 'withRescale',
    hiddenCategories: ['Cool'],
    series: [
      { name: 'Hot', items: [6, 4, 3, 5] },
      { name: 'Warm', items: [9, 7, 2, 4] },
      { name: 'Cool', items: [3, 3, 3, 3] },
    ],
  },
  'Title and subtitle on a line': {
    type: 'line',
    title: { text: 'Won' },
    subtitle: { text: 'this year and last' },
    footnote: { text: 'Without the branch in Cork' },
    groups: months,
    series: [
      { name: 'This year', items: [92_000, 118_000, 75_000, 140_000, 128_000, 166_000] },
      { name: 'Last year', items: [80_000, 96_000, 102_000, 88_000, 120_000, 131_000] },
    ],
  },
  'Subtitle on its own line, and a separator': {
    type: 'area',
    stack: 'on',
    title: { text: 'Cold rooms and compressors', halign: 'center' },
    subtitle: { text: 'All orders since October, except those that haven’t been signed yet' },
    titleSeparator: { rendered: 'on', upperColor: 'var(--line)', lowerColor: 'var(--surface)' },
    groups: months,
    series: [
      { name: 'Cold rooms', items: [220_000, 260_000, 310_000, 290_000, 380_000, 420_000] },
      { name: 'Compressors', items: [180_000, 210_000, 190_000, 260_000, 300_000, 340_000] },
    ],
  },
  'Bars and a line, each with its own axis': {
    type: 'combo',
    groups: months,
    yAxis: { title: 'Deals won' },
    y2Axis: { title: 'Revenue' },
    series: [
      { name: 'Deals won', type: 'bar', items: [4, 6, 3, 7, 5, 8] },
      {
        name: 'Revenue',
        type: 'line',
        assignedToY2: 'on',
        items: [74_000, 118_000, 60_000, 140_000, 128_000, 165_000],
      },
    ],
  },
  'Two series, each with its own part of the plot area': {
    type: 'combo',
    splitDualY: 'on',
    groups: months,
    series: [
      { name: 'Deals won', type: 'line', items: [4, 6, 3, 7, 5, 8] },
      { name: 'Visits', type: 'bar', assignedToY2: 'on', items: [40, 61, 33, 70, 52, 81] },
    ],
  },
  'A legend beside the plot area': {
    type: 'bar',
    legend: { position: 'end' },
    groups: ['2024', '2025', '2026'],
    series: ['North', 'East', 'South', 'West'].map((name, index) => ({
      name,
      items: [index + 2, 7 - index, 4 + (index % 2)],
    })),
  },
  'Around a circle': {
    type: 'line',
    coordinateSystem: 'polar',
    polarGridShape: 'polygon',
    groups: ['Price', 'Delivery', 'Quality', 'Service', 'Distance'],
    series: [
      { name: 'Us', items: [6, 8, 9, 7, 5] },
      { name: 'Others', items: [8, 5, 6, 4, 9] },
    ],
  },
  'Too many groups to label them all': {
    type: 'bar',
    groups: Array.from({ length: 40 }, (_, index) => `Customer ${index + 1}`),
    series: [{ name: 'Visits', items: Array.from({ length: 40 }, (_, index) => (index * 7) % 23) }],
  },
  Points: {
    type: 'scatter',
    zoomAndScroll: 'live',
    selectionMode: 'multiple',
    _resources: { select: 'kx-chart-select-icon', pan: 'kx-chart-pan-icon', zoom: 'kx-chart-zoom-icon' },
    groups: months,
    series: [{ name: 'Visits', items: months.map((_, index) => ({ x: index * 3, y: (index * 7) % 11 })) }],
  },
  'Data cursor at an item': {
    type: 'line',
    dataCursor: 'on',
    dataCursorPosition: { x: 'Jan', y: 140 },
    groups: months,
    series: [
      { name: 'This year', items: [92, 118, 75, 140, 128, 166] },
      { name: 'Last year', items: [80, 96, 102, 88, 120, 131] },
    ],
  },
  Bubbles: {
    type: 'bubble',
    xAxis: { title: 'Account health', baselineScaling: 'min' },
    yAxis: { title: 'Days without contact' },
    groups: ['one', 'two', 'three'],
    series: [
      {
        name: 'Dairy',
        items: [
          { x: 66, y: 24, z: 4 },
          { x: 78, y: 15, z: 10 },
        ],
      },
      { name: 'Meat', items: [{ x: 47, y: 33, z: 14 }] },
      {
        name: 'Drinks',
        items: [
          { x: 61, y: 12, z: 8 },
          { x: 82, y: 6, z: 16 },
        ],
      },
    ],
  },
  'No data': { type: 'bar', emptyText: 'This report has no results.', groups: [], series: [] },
};

export const piece: Piece = {
  title: 'Layout of charts',
  // Passes on what `drawSamples` returns, so that the caller of `render` receives it.
  render: (host) => drawSamples(host, samples),
};
