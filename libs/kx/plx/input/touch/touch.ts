type TouchPlace = Pick<
  Touch,
  'clientX' | 'clientY' | 'screenX' | 'screenY' | 'pageX' | 'pageY' | 'target' | 'identifier'
>;

/** Position of one finger at the time of an event. Exported as `Touch`. */
export class ToolkitTouch implements TouchPlace {
  readonly clientX: number;
  readonly clientY: number;
  readonly screenX: number;
  readonly screenY: number;
  readonly pageX: number;
  readonly pageY: number;
  /** Element where the touch began, even if the finger has left it. */
  readonly target: EventTarget;
  readonly identifier: number;

  constructor(native: TouchPlace) {
    this.clientX = native.clientX;
    this.clientY = native.clientY;
    this.screenX = native.screenX;
    this.screenY = native.screenY;
    this.pageX = native.pageX;
    this.pageY = native.pageY;
    this.target = native.target;
    this.identifier = native.identifier;
  }
}
