type TouchPlace = Pick<
  Touch,
  'clientX' | 'clientY' | 'screenX' | 'screenY' | 'pageX' | 'pageY' | 'target' | 'identifier'
>;

/** One finger, as it was at the moment of an event. Published as `Touch`. */
export class ToolkitTouch implements TouchPlace {
  readonly clientX: number;
  readonly clientY: number;
  readonly screenX: number;
  readonly screenY: number;
  readonly pageX: number;
  readonly pageY: number;
  /** The element where the finger came down, wherever it is now. */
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
