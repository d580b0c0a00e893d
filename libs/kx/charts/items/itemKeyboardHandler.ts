import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../../plx/input/keyboard/keyboardHandler.ts';

/**
 * Arrow keys move the focus and select the item. With Ctrl they only move the focus, and Ctrl+Space adds the item to
 * the selection.
 */
export class ItemKeyboardHandler<
  Owner extends ConstructorParameters<typeof KeyboardHandler>[0],
> extends KeyboardHandler<Owner> {
  override isSelectionEvent(event: ToolkitKeyboardEvent): boolean {
    return this.isNavigationEvent(event) && !event.ctrlKey;
  }

  override isMultiSelectEvent({ keyCode, ctrlKey }: ToolkitKeyboardEvent): boolean {
    return keyCode === ToolkitKeyboardEvent.SPACE && ctrlKey;
  }
}
