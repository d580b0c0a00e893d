/** A tap that a card answers is not one on the row around it, and follows no link. */
export function consumeTap(event: Event): void {
  event.stopPropagation();
  event.preventDefault();
}

/** Tells the host, which listens on the element itself. */
export function raise<Detail>(element: Element, type: string, detail: Detail): void {
  element.dispatchEvent(new CustomEvent(type, { detail }));
}

/** What a button or a link stands for. */
export interface ButtonAction {
  readonly id: string;
  readonly value: string;
  /** The number or the address of a link; else the name once more. */
  readonly actionTargetValue: string;
}

export const buttonAction = (name: string, target = name): ButtonAction => ({
  id: name,
  value: name,
  actionTargetValue: target,
});
