import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';

/** Change that a drag makes: it moves the whole item, or only its start or end. */
export type DragKind = 'move' | 'start' | 'end';

/** Returns the new value of a dragged time. The difference isn't constant, because days differ in length. */
export type TimeShift = (time: number) => number;

const [S, E] = [83, 69];

/** Returns the drag that a key starts: Ctrl+M moves an item, Alt+S and Alt+E change its start and end. */
export function getDragKind({ keyCode, ctrlKey, altKey }: ToolkitKeyboardEvent): DragKind | undefined {
  if (keyCode === ToolkitKeyboardEvent.M && ctrlKey) return 'move';
  if (keyCode === S && altKey) return 'start';
  return keyCode === E && altKey ? 'end' : undefined;
}
