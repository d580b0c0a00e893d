import type { NavSettings } from './navOwner.ts';

/** Returns the value if it's one of the known choices, or the first choice otherwise. */
function choose<const Choice extends string>(value: unknown, ...choices: readonly [Choice, ...Choice[]]): Choice {
  return choices.find((each) => each === value) ?? choices[0];
}

/** Reads the options that determine the presentation of a navigation list. */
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
