import 'kxs/kxsunburst';
import type { Piece } from '../piece.ts';
import { showTrees, type TreeSample } from './samples/trees.ts';

const samples: Readonly<Record<string, TreeSample>> = {
  'Sales by region, country and product': { tree: 'sales' },
  'Drilled into, with a way back in the middle': {
    tree: 'sales',
    properties: { drilling: 'on', hoverBehavior: 'dim' },
  },
  'Turned by its edge, opened and closed': {
    tree: 'sales',
    properties: { rotation: 'on', nodeDefaults: { showDisclosure: 'on' } },
  },
};

export const piece: Piece = {
  title: 'Sunburst',
  render: (host) => showTrees(host, 'kx-sunburst', samples),
};
