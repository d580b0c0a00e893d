type Keys = 'key' | 'code' | 'keyCode';
type Modifiers = 'altKey' | 'ctrlKey' | 'metaKey' | 'shiftKey';
type Pointer = 'button' | 'buttons' | 'clientX' | 'clientY' | 'pageX' | 'pageY';

/** What happened somewhere in the page while popups are open: values of the event, without its methods. */
export interface DismissalEvent
  extends Pick<Event, 'type' | 'target' | 'timeStamp' | 'defaultPrevented'>,
    Partial<Pick<KeyboardEvent, Keys | Modifiers>>,
    Partial<Pick<MouseEvent, Pointer>> {
  readonly relatedTarget?: EventTarget | null;
}

function modifiersOf({ altKey, ctrlKey, metaKey, shiftKey }: Pick<KeyboardEvent, Modifiers>) {
  return { altKey, ctrlKey, metaKey, shiftKey };
}

/** All popups get the same copy, and none can stop the event for the others. */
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
