/** Stops a tap that a card has handled, so that it doesn't reach the row around the card, or follow a link. */
export function consumeTap(event: Event): void {
  event.stopPropagation();
  event.preventDefault();
}

/** Emits an event that doesn't bubble, so the host must listen on the element itself. */
export function emitEvent<Detail>(element: Element, type: string, detail: Detail): void {
  element.dispatchEvent(new CustomEvent(type, { detail }));
}

/** Action of a button or a link. */
export interface ButtonAction {
  readonly id: string;
  readonly value: string;
  /** Phone number or email address that a link opens. For buttons, the same name as in `id`. */
  readonly actionTargetValue: string;
}

export const buttonAction = (name: string, target = name): ButtonAction => ({
  id: name,
  value: name,
  actionTargetValue: target,
});
