import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../../plx/input/keyboard/keyboardHandler.ts';

/** Arrows select what they lead to. With Ctrl they only go there, and Space selects it beside the others. */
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
