type Keys = 'key' | 'code' | 'keyCode';
type Modifiers = 'altKey' | 'ctrlKey' | 'metaKey' | 'shiftKey';
type Pointer = 'button' | 'buttons' | 'clientX' | 'clientY' | 'pageX' | 'pageY';

/** Data of an event that happened anywhere on the page while popups are open. */
export interface DismissalEvent
  extends Pick<Event, 'type' | 'target' | 'timeStamp' | 'defaultPrevented'>,
    Partial<Pick<KeyboardEvent, Keys | Modifiers>>,
    Partial<Pick<MouseEvent, Pointer>> {
  readonly relatedTarget?: EventTarget | null;
}

function modifiersOf({ altKey, ctrlKey, metaKey, shiftKey }: Pick<KeyboardEvent, Modifiers>) {
  return { altKey, ctrlKey, metaKey, shiftKey };
}

/** Copies an event for all popups, so that none can stop it for the others. */
export function copyEvent(event: Event): DismissalEvent {
  const { type, target, timeStamp, defaultPrevented } = event;
  const copy = { type, target, timeStamp, defaultPrevented };
  if (event instanceof KeyboardEvent) {
    const { key, code, keyCode } = event;
    return { ...copy, ...modifiersOf(event), key, code, keyCode };
  }
  if (event instanceof MouseEvent) {
    const { button, buttons, clientX, clientY, pageX, pageY, relatedTarget } = event;
    return { ...copy, ...modifiersOf(event), button, buttons, clientX, clientY, pageX, pageY, relatedTarget };
  }
  return event instanceof FocusEvent ? { ...copy, relatedTarget: event.relatedTarget } : copy;
}
