/*
 * Draws one sales tree as four treemaps that differ only in their properties, from none at all to
 * sorted columns with labels for size and color. `showTrees` gets the element's tag name as text,
 * so the import without names has to stay for its side effects.
 */
import 'kxs/kxtreemap';
import type { Piece } from '../piece.ts';
import { showTrees, type TreeSample } from './samples/trees.ts';

const samples: Readonly<Record<string, TreeSample>> = {
  'Sales by region, country and product': { tree: 'sales' },
  'Drilling down by tapping the names of groups': { tree: 'sales', properties: { drilling: 'on' } },
  'Title bars in the color of their group': {
    tree: 'sales',
    properties: { nodeDefaults: { header: { useNodeColor: 'on' } }, groupGaps: 'all', nodeSeparators: 'bevels' },
  },
  'In columns, the largest first': {
    tree: 'sales',
    properties: { layout: 'sliceAndDiceHorizontal', sorting: 'on', sizeLabel: 'Revenue', colorLabel: 'Region' },
  },
};

export const piece: Piece = {
  title: 'Treemap',
  render: (host) => showTrees(host, 'kx-treemap', samples),
};
