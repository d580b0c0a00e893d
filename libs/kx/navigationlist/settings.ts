import type { NavSettings } from './navOwner.ts';

/** Reads a choice of fixed texts; the first one stands for whatever is no choice. */
function choose<const Known extends string>(value: unknown, ...known: readonly [Known, ...Known[]]): Known {
  return known.find((each) => each === value) ?? known[0];
}

/** Collects the options by which a navigation list takes its form. */
export function readSettings(isTabBar: boolean, read: (name: string) => unknown): NavSettings {
  return {
    isTabBar,
    isReorderable: isTabBar && read('reorderable') === 'enabled',
    drillMode: isTabBar ? 'none' : choose(read('drillMode'), 'none', 'collapsible', 'sliding'),
    navigationLevel: choose(read('navigationLevel'), 'page', 'application'),
    edge: choose(read('edge'), 'start', 'end', 'top', 'bottom'),
    display: choose(read('display'), 'all', 'icons', 'stacked'),
    layout: choose(read('layout'), 'stretch', 'condense'),
    overflow: choose(read('overflow'), 'hidden', 'popup'),
    truncation: choose(read('truncation'), 'none', 'progressive'),
    rootLabel: String(read('rootLabel') ?? ''),
    hierarchyMenuThreshold: Number(read('hierarchyMenuDisplayThresholdLevel') ?? 0),
  };
}
