/*
 * Shows a diagram for each entry of `samples` under its name, and finally one with charts. An
 * entry is a function, so its nodes and links are generated when the piece renders, not when the
 * module loads. Where a sample has a `layout`, the diagram calls it with a context, and it passes
 * this on to a shared layout function with the sample's number of columns or hubs, or the reading
 * direction.
 */
import 'kxs/kxdiagram';
import type { KxDiagramElement } from 'kxs/kxdiagram';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { renderCard, team } from './samples/cards.ts';
import { createFigures } from './samples/figures.ts';
import { layOutContainers, layOutNetwork, layOutTree } from './samples/layouts.ts';
import { createLines } from './samples/lines.ts';
import { createNetwork, createOrganisation, createRegions } from './samples/people.ts';
import './diagram.css';

/**
 * The data and the layout must use the same number, because the layout derives a node's hub from
 * its index. With 20 hubs, the nodes 23 and 43 are placed around node 3.
 */
const HUBS = 20;

/**
 * A function, so that a layout uses the page's direction at the time it runs.
 */
const isRightToLeft = () => document.documentElement.dir === 'rtl';

const interactions = { panning: 'auto', zooming: 'auto', selectionMode: 'multiple' } as const;

const samples: Readonly<Record<string, () => Partial<KxDiagramElement>>> = {
  'Expandable regions': () => ({
    ...createRegions(),
    ...interactions,
    // The width is read at each layout. A diagram that is 500 wide gets two regions per row, and
    // one that is 600 wide gets three.
    layout: (context) => layOutContainers(context, context.getComponentSize().w < 600 ? 2 : 3, isRightToLeft()),
    animationOnDataChange: 'auto',
  }),
  'An organization of 300 people': () => ({
    ...createOrganisation(300),
    ...interactions,
    layout: (context) => layOutTree(context, isRightToLeft()),
  }),
  'A network of 1,000 places': () => ({
    ...createNetwork(1000, HUBS),
    ...interactions,
    maxZoom: 3,
    hoverBehavior: 'dim',
    nodeHighlightMode: 'nodeAndLinks',
    overview: { rendered: 'on', halign: 'end', valign: 'bottom' },
    layout: (context) => layOutNetwork(context, HUBS),
  }),
  'Nodes drawn by the application': () => ({
    ...interactions,
    nodes: team,
    expanded: 'all',
    nodeContent: { renderer: renderCard },
    // One column is enough, as the team is the only top-level node. The layout stacks its members
    // by itself.
    layout: (context) => layOutContainers(context, 1, isRightToLeft()),
  }),
  'Styles of links, with symbols at their ends': () => ({ ...interactions, ...createLines() }),
  'Nothing to draw': () => ({ nodes: [], links: [] }),
};

export const piece: Piece = {
  title: 'Diagrams',
  render(host) {
    for (const [name, create] of Object.entries(samples)) {
      const diagram = Object.assign(document.createElement('kx-diagram'), create());
      host.append(make('h3', {}, name), make('div', { className: 'diagram-card' }, diagram));
    }
    host.append(
      make('h3', {}, 'Charts drawn by a template'),
      make('div', { className: 'diagram-card' }, createFigures(isRightToLeft)),
    );
    return undefined;
  },
};
