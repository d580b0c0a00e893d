import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';

/** What a drag changes: when an item is, or only when it starts or ends. */
export type DragKind = 'move' | 'start' | 'end';

/** Where a drag takes a time. Days are not all equally long, so that it isn't always the same way. */
export type TimeShift = (time: number) => number;

const [S, E] = [83, 69];

/** What a key begins to drag: Ctrl+M moves an item, Alt+S and Alt+E change its ends. */
export function getDragKind({ keyCode, ctrlKey, altKey }: ToolkitKeyboardEvent): DragKind | undefined {
  if (keyCode === ToolkitKeyboardEvent.M && ctrlKey) return 'move';
  if (keyCode === S && altKey) return 'start';
  return keyCode === E && altKey ? 'end' : undefined;
}
