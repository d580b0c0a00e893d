/*
 * Draws one sales tree as three sunburst charts. Each key of `samples` describes a variant, and
 * its `properties` hold what differs from the plain first one: drilling with dimmed hovering, or
 * rotation with disclosure signs.
 */
import 'kxs/kxsunburst';
import type { Piece } from '../piece.ts';
import { showTrees, type TreeSample } from './samples/trees.ts';

const samples: Readonly<Record<string, TreeSample>> = {
  'Sales by region, country and product': { tree: 'sales' },
  'Drilling down, and back up from the center': {
    tree: 'sales',
    properties: { drilling: 'on', hoverBehavior: 'dim' },
  },
  'Rotated by its edge, with expandable nodes': {
    tree: 'sales',
    properties: { rotation: 'on', nodeDefaults: { showDisclosure: 'on' } },
  },
};

export const piece: Piece = {
  title: 'Sunburst',
  render: (host) => showTrees(host, 'kx-sunburst', samples),
};
