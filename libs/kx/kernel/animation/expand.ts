import type { EffectOptions } from './animationOptions.ts';
import {
  combineEffects,
  type Effect,
  type EndedEffect,
  type Frames,
  play,
  withEnterTiming,
  withLeaveTiming,
} from './play.ts';
import { wrapCells } from './tableRow.ts';

/** Returns frames from the smaller to the larger size, or back. The default limits are 0 and the element's own size. */
function sizeFrames(element: HTMLElement, options: EffectOptions, isExpanding: boolean): Frames {
  const { direction = 'height', overflow = 'hidden' } = options;
  const between = (start: string | undefined, end: string | undefined, natural: number) => {
    const [first, last] = isExpanding ? ['0px', `${natural}px`] : [`${natural}px`, '0px'];
    return [start ?? first, end ?? last] as const;
  };
  return {
    overflow: [overflow, overflow],
    ...(direction !== 'width' && {
      maxHeight: between(options.startMaxHeight, options.endMaxHeight, element.offsetHeight),
    }),
    ...((direction === 'width' || direction === 'both') && {
      maxWidth: between(options.startMaxWidth, options.endMaxWidth, element.offsetWidth),
    }),
  };
}

/** Whether the element is a row in a real table. Tables can also lay out their rows as grids. */
const isTableRow = (element: HTMLElement): element is HTMLTableRowElement =>
  element instanceof HTMLTableRowElement && getComputedStyle(element).display === 'table-row';

/** Resizes the content of the cells instead of the row, because a table row is always at least as high as its cells. */
async function resizeRow(row: HTMLTableRowElement, options: EffectOptions, isExpanding: boolean): Promise<EndedEffect> {
  const { blocks, unwrap } = wrapCells(row);
  const effects = blocks.map((block) => play(block, sizeFrames(block, options, isExpanding), options));
  const ended = combineEffects(await Promise.all(effects));
  return {
    keep: ended.keep,
    revert() {
      ended.revert();
      unwrap();
    },
  };
}

function resize(isExpanding: boolean): Effect {
  return (element, options) =>
    isTableRow(element)
      ? resizeRow(element, options, isExpanding)
      : play(element, sizeFrames(element, options, isExpanding), options);
}

export const expand = withEnterTiming(resize(true));
export const collapse = withLeaveTiming(resize(false));
