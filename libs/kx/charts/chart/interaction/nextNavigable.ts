/*
 * Finds the item that keyboard focus moves to when an arrow key is pressed. Depending on the chart
 * type, `findNextNavigable` searches by distance, by position within a group, by group along a
 * series, or leaves the search to KeyboardHandler, in some cases with a replaced key. Only
 * navigable peers are candidates. Nothing is changed here: the caller gets a peer back, which is
 * the current one if there is nowhere to go.
 */
import { ToolkitKeyboardEvent } from '../../../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../../../plx/input/keyboard/keyboardHandler.ts';
import type { ChartType } from '../chartOptions.ts';
import { isBoxPlot, isFunnel, isHorizontal, isPolar, isPyramid, isScatterBubble } from '../chartTypes.ts';
import type { ChartPeer, ChartView } from '../contract.ts';
import { getGroupCount } from '../data/items.ts';
import { getCumulativeVal, isStacked } from '../data/stacks.ts';

type Key = Pick<ToolkitKeyboardEvent, 'keyCode'>;

const { LEFT_ARROW, UP_ARROW, RIGHT_ARROW, DOWN_ARROW } = ToolkitKeyboardEvent;
const typesOfLines: readonly (ChartType | undefined)[] = ['line', 'area', 'lineWithArea'];

const isUpOrDown = ({ keyCode }: Key) => keyCode === UP_ARROW || keyCode === DOWN_ARROW;

/**
 * The parts of a funnel are side by side, those of a pyramid on top of each other. Arrow keys in the other direction
 * act like these keys.
 */
const replacementKeys = {
  funnel: { [UP_ARROW]: LEFT_ARROW, [DOWN_ARROW]: RIGHT_ARROW },
  funnelReversed: { [UP_ARROW]: RIGHT_ARROW, [DOWN_ARROW]: LEFT_ARROW },
  pyramid: { [RIGHT_ARROW]: UP_ARROW, [LEFT_ARROW]: DOWN_ARROW },
  pyramidReversed: { [RIGHT_ARROW]: DOWN_ARROW, [LEFT_ARROW]: UP_ARROW },
} as const satisfies Readonly<Record<string, Readonly<Record<number, number>>>>;

/**
 * Keys without a replacement give undefined, so that the caller goes on with the original key.
 */
function replaceKey({ keyCode }: Key, keys: Readonly<Record<number, number>>): Key | undefined {
  const replacement = keys[keyCode];
  return replacement === undefined ? undefined : { keyCode: replacement };
}

/** Moves to the next item of the same group, by position. */
function moveWithinGroup(
  chart: ChartView,
  current: ChartPeer,
  candidates: readonly ChartPeer[],
  step: 1 | -1,
): ChartPeer {
  const getPosition = (peer: ChartPeer) => {
    // The negative sign sorts outer items first, just as smaller y values are further up. Values
    // 1, 2 and 3 become -3, -2 and -1 in order, so the up key, with step -1, moves outwards.
    if (isPolar(chart)) return -(getCumulativeVal(chart, peer.getSeriesIndex(), peer.getGroupIndex()) ?? 0);
    return peer.getDataPosition?.()?.[isHorizontal(chart) ? 'x' : 'y'] ?? 0;
  };
  const inGroup = candidates
    .filter((peer) => peer.getGroupIndex() === current.getGroupIndex())
    .map((peer) => ({ peer, position: getPosition(peer) }))
    .sort((a, b) => a.position - b.position || a.peer.getSeriesIndex() - b.peer.getSeriesIndex());
  const index = inGroup.findIndex(({ peer }) => peer === current);
  return inGroup[index + step]?.peer ?? current;
}

/** Moves to the next group that has an item of the series. In a polar chart, the first group follows the last. */
function moveToNextGroup(
  chart: ChartView,
  current: ChartPeer,
  candidates: readonly ChartPeer[],
  step: 1 | -1,
): ChartPeer {
  const peersByGroup = new Map(
    candidates
      .filter((peer) => peer.getSeriesIndex() === current.getSeriesIndex())
      .map((peer) => [peer.getGroupIndex(), peer]),
  );
  const count = getGroupCount(chart);
  // Stopping before `count` keeps a polar search from coming round to the current group.
  for (let distance = 1; distance < count; distance++) {
    const group = current.getGroupIndex() + step * distance;
    // Adding `count` avoids a negative remainder: with 3 groups, going back from group 0 gives (-1
    // + 3) % 3 = 2. In other charts a group beyond either end isn't in the map, so nothing is
    // found there.
    const found = peersByGroup.get(isPolar(chart) ? (group + count) % count : group);
    if (found) return found;
  }
  return current;
}

/** Returns the item that an arrow key leads to, or the current item if there is none. */
export function findNextNavigable(chart: ChartView, current: ChartPeer, key: Key, isRightToLeft: boolean): ChartPeer {
  const candidates = chart.getChartObjPeers().filter((peer) => peer.isNavigable());
  // Values run vertically unless the chart is horizontal, so this is true for up and down in a
  // vertical chart, and for left and right in a horizontal one.
  const movesAlongValues = isUpOrDown(key) !== isHorizontal(chart);
  if (isScatterBubble(chart) || (isBoxPlot(chart) && movesAlongValues)) {
    return KeyboardHandler.getNextAdjacentNavigable(current, key, candidates) ?? current;
  }
  if (typesOfLines.includes(chart.getOptions().type) || isStacked(chart) || isPolar(chart)) {
    const step = key.keyCode === UP_ARROW || key.keyCode === LEFT_ARROW ? -1 : 1;
    if (movesAlongValues) return moveWithinGroup(chart, current, candidates, step);
    // Right-to-left languages mirror the groups only where these run from side to side. There the
    // left key turns step -1 into 1 and leads from group 0 to group 1.
    const isReversed = isRightToLeft && !isHorizontal(chart);
    return moveToNextGroup(chart, current, candidates, isReversed ? (step === 1 ? -1 : 1) : step);
  }
  // This is false or undefined for other charts and for keys without a replacement. The key itself
  // is then used, and bounds are ignored.
  const replacedKey =
    (isFunnel(chart) && replaceKey(key, isRightToLeft ? replacementKeys.funnelReversed : replacementKeys.funnel)) ||
    (isPyramid(chart) && replaceKey(key, isRightToLeft ? replacementKeys.pyramidReversed : replacementKeys.pyramid));
  return (
    KeyboardHandler.getNextNavigable(current, replacedKey || key, candidates, { ignoresBounds: !replacedKey }) ??
    current
  );
}
