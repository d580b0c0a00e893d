import type { Peer } from '../../plx/component/contract.ts';
import { ToolkitKeyboardEvent } from '../../plx/input/keyboardEvent.ts';

const { RIGHT_ARROW, DOWN_ARROW } = ToolkitKeyboardEvent;

/** Words follow each other as in the data, wherever they stand. None follows the last one. */
export function getNextNavigable<Word extends Peer>(
  current: Word,
  { keyCode }: Pick<ToolkitKeyboardEvent, 'keyCode'>,
  words: readonly Word[],
): Word | undefined {
  const step = keyCode === RIGHT_ARROW || keyCode === DOWN_ARROW ? 1 : -1;
  return words[words.indexOf(current) + step];
}
