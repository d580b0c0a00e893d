/*
 * Generates diagram data by arithmetic on indexes instead of random numbers, so the same arguments
 * give the same nodes and links again. Links refer to nodes by id, so the formulas for ids and for
 * link ends have to agree. The chart and the regions share the two card styles, while the network
 * draws circles.
 */
import type { DiagramLinkOptions, DiagramNodeOptions } from 'kxs/kxdiagram';

interface Sample {
  readonly nodes: readonly DiagramNodeOptions[];
  readonly links: readonly DiagramLinkOptions[];
}

const FIRST = ['Ada', 'Bruno', 'Chioma', 'Dmitri', 'Elif', 'Farid', 'Greta', 'Hugo', 'Ines', 'Jonas', 'Kim', 'Lena'];
const LAST = [
  'Okafor',
  'Weber',
  'Lindqvist',
  'Rossi',
  'Tanaka',
  'Moreau',
  'Haddad',
  'Novak',
  'Silva',
  'Byrne',
  'Petrov',
];

/**
 * There are 12 first and 11 last names. These numbers and the factor 7 share no divisor with 11 or
 * each other that would shorten the cycle, so a full name repeats only after 132 people. Index 12
 * is Ada again, but with LAST[84 % 11], which is Novak.
 */
const nameOf = (index: number) => `${FIRST[index % FIRST.length]} ${LAST[(index * 7) % LAST.length]}`;

/**
 * `as const` keeps the literal type of `shape` through the spreads below, where it would otherwise
 * widen to a string.
 */
const card = { shape: 'rectangle', width: 170, height: 44, borderRadius: '10', borderWidth: 1 } as const;
const plain = { ...card, color: 'var(--surface)', borderColor: 'var(--edge-soft)' };
const strong = { ...card, color: 'var(--accent-soft)', borderColor: 'var(--accent-line)' };

/** Creates an organization chart in which each manager has seven people. */
export function createOrganisation(count: number): Sample {
  // People 1 to 7 report to 0, and 8 to 14 to 1. The formula gives -1 for person 0, who has no
  // manager, so the links skip that person. The last manager can have fewer than seven people.
  const managerOf = (index: number) => Math.floor((index - 1) / 7);
  const people = [...Array(count).keys()];
  const managers = new Set(people.slice(1).map(managerOf));
  return {
    nodes: people.map((index) => ({
      id: index,
      label: nameOf(index),
      icon: managers.has(index) ? strong : plain,
      shortDesc: `${nameOf(index)}, ${managers.has(index) ? 'leads a team' : 'field sales'}`,
      categories: [`team ${managers.has(index) ? index : managerOf(index)}`],
    })),
    links: people.slice(1).map((index) => ({ id: `to ${index}`, startNode: managerOf(index), endNode: index })),
  };
}

/** Creates a network in which each node is linked to its hub, and to an arbitrary node. */
export function createNetwork(count: number, hubs: number): Sample {
  // The first `hubs` indexes are the hubs, so `hubs` must be at least 1. There are eight colors:
  // with ten hubs, 1 and 9 share one. The remainder by `count` keeps the second link inside the
  // network: with 50 nodes and 5 hubs, node 10 is linked to 75 % 50 = 25.
  const all = [...Array(count).keys()];
  return {
    nodes: all.map((index) => ({
      id: index,
      icon: {
        shape: 'circle',
        color: `var(--series-${((index % hubs) % 8) + 1})`,
        width: index < hubs ? 22 : 10,
        height: index < hubs ? 22 : 10,
      },
      shortDesc: `${index < hubs ? 'Warehouse' : 'Shop'} ${index}`,
      categories: [`hub ${index % hubs}`],
    })),
    links: all.flatMap((index) => [
      { id: `hub ${index}`, startNode: index < hubs ? 0 : index % hubs, endNode: index, color: 'var(--edge-soft)' },
      { id: `other ${index}`, startNode: index, endNode: (index * 7 + hubs) % count, color: 'var(--line)' },
    ]),
  };
}

/** Creates regions that contain depots, with deliveries between the depots. */
export function createRegions(): Sample {
  const regions = ['North', 'East', 'South', 'West', 'Islands', 'Abroad'];
  const depots = [...Array(4).keys()];
  // The region wraps around, so the links below can add 1 or 3 to it without leaving the list.
  // Depot 1 of region 0 is linked to `East 4`, and depot 1 of region 5 to `North 4`.
  const idOf = (region: number, depot: number) => `${regions[region % regions.length]} ${depot + 1}`;
  return {
    nodes: regions.map((name, region) => ({
      id: name,
      label: name,
      icon: strong,
      shortDesc: `Region ${name}`,
      nodes: depots.map((depot) => ({
        id: idOf(region, depot),
        label: `Depot ${depot + 1}`,
        icon: { ...plain, width: 120, height: 36 },
        shortDesc: `Depot ${depot + 1}, ${name}`,
      })),
    })),
    links: regions.flatMap((_, region) =>
      depots.map((depot) => ({
        id: `${region} ${depot}`,
        startNode: idOf(region, depot),
        endNode: idOf(region + (depot % 2 ? 1 : 3), (depot * 3) % 4),
        endConnectorType: 'arrow',
      })),
    ),
  };
}
