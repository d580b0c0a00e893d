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

/** Funnels are read from side to side, and pyramids from top to bottom. The other arrow keys have the same effect. */
const turnedKeys = {
  funnel: { [UP_ARROW]: LEFT_ARROW, [DOWN_ARROW]: RIGHT_ARROW },
  funnelReversed: { [UP_ARROW]: RIGHT_ARROW, [DOWN_ARROW]: LEFT_ARROW },
  pyramid: { [RIGHT_ARROW]: UP_ARROW, [LEFT_ARROW]: DOWN_ARROW },
  pyramidReversed: { [RIGHT_ARROW]: DOWN_ARROW, [LEFT_ARROW]: UP_ARROW },
} as const satisfies Readonly<Record<string, Readonly<Record<number, number>>>>;

function turn({ keyCode }: Key, keys: Readonly<Record<number, number>>): Key | undefined {
  const turned = keys[keyCode];
  return turned === undefined ? undefined : { keyCode: turned };
}

/** Moves to the next item of the same group, by position. */
function walkSeries(chart: ChartView, current: ChartPeer, candidates: readonly ChartPeer[], step: 1 | -1): ChartPeer {
  const placeOf = (peer: ChartPeer) => {
    if (isPolar(chart)) return -(getCumulativeVal(chart, peer.getSeriesIndex(), peer.getGroupIndex()) ?? 0);
    return peer.getDataPosition?.()?.[isHorizontal(chart) ? 'x' : 'y'] ?? 0;
  };
  const inGroup = candidates
    .filter((peer) => peer.getGroupIndex() === current.getGroupIndex())
    .map((peer) => ({ peer, place: placeOf(peer) }))
    .sort((a, b) => a.place - b.place || a.peer.getSeriesIndex() - b.peer.getSeriesIndex());
  const at = inGroup.findIndex(({ peer }) => peer === current);
  return inGroup[at + step]?.peer ?? current;
}

/** Moves to the next group that has an item of the series. In a polar chart, the first group follows the last. */
function walkGroups(chart: ChartView, current: ChartPeer, candidates: readonly ChartPeer[], step: 1 | -1): ChartPeer {
  const byGroup = new Map(
    candidates
      .filter((peer) => peer.getSeriesIndex() === current.getSeriesIndex())
      .map((peer) => [peer.getGroupIndex(), peer]),
  );
  const count = getGroupCount(chart);
  for (let passed = 1; passed < count; passed++) {
    const at = current.getGroupIndex() + step * passed;
    const found = byGroup.get(isPolar(chart) ? (at + count) % count : at);
    if (found) return found;
  }
  return current;
}

/** Returns the item that an arrow key leads to. The current one if there is no other. */
export function findNextNavigable(chart: ChartView, current: ChartPeer, key: Key, isRightToLeft: boolean): ChartPeer {
  const candidates = chart.getChartObjPeers().filter((peer) => peer.isNavigable());
  const isAlongValues = isUpOrDown(key) !== isHorizontal(chart);
  if (isScatterBubble(chart) || (isBoxPlot(chart) && isAlongValues)) {
    return KeyboardHandler.getNextAdjacentNavigable(current, key, candidates) ?? current;
  }
  if (typesOfLines.includes(chart.getOptions().type) || isStacked(chart) || isPolar(chart)) {
    const step = key.keyCode === UP_ARROW || key.keyCode === LEFT_ARROW ? -1 : 1;
    if (isAlongValues) return walkSeries(chart, current, candidates, step);
    const isReversed = isRightToLeft && !isHorizontal(chart);
    return walkGroups(chart, current, candidates, isReversed ? (step === 1 ? -1 : 1) : step);
  }
  const turned =
    (isFunnel(chart) && turn(key, isRightToLeft ? turnedKeys.funnelReversed : turnedKeys.funnel)) ||
    (isPyramid(chart) && turn(key, isRightToLeft ? turnedKeys.pyramidReversed : turnedKeys.pyramid));
  return KeyboardHandler.getNextNavigable(current, turned || key, candidates, { ignoresBounds: !turned }) ?? current;
}
