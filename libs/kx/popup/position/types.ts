/** A point in pixels of the page. */
export interface PagePoint {
  readonly x: number;
  readonly y: number;
}

/** Alignment of a popup or its target: a text such as "start top", or an object with the two words. */
export type Alignment = string | { readonly horizontal?: string; readonly vertical?: string };

/**
 * The position of a popup, as an application can pass it to a component. Each member, and the whole object, can also be
 * JSON text.
 */
export interface PositionRequest {
  readonly my?: Alignment | null | undefined;
  readonly at?: Alignment | null | undefined;
  readonly offset?: { readonly x: number | string; readonly y: number | string } | string | null | undefined;
  readonly collision?: string | null | undefined;
  readonly of?: unknown;
  readonly using?: PositionCallback | null | undefined;
}

export interface AlignmentPoint {
  readonly horizontal?: 'start' | 'end' | 'left' | 'center' | 'right';
  readonly vertical?: 'top' | 'center' | 'bottom';
}

/** A complete position, as components store it in their `position` option. */
export interface KestrixPosition {
  readonly my: AlignmentPoint;
  readonly at: AlignmentPoint;
  readonly offset: PagePoint;
  readonly collision?: string;
  /** A selector, "window", or a point of the page. */
  readonly of?: string | PagePoint;
  readonly using?: PositionCallback;
}

/**
 * A position for the position engine, with texts such as "left+10 top". It must use left and right instead of "start"
 * and "end".
 */
export interface EnginePosition {
  readonly my?: string;
  readonly at?: string;
  /** A selector, an element, the window, or an event with a point of the page. Without a target, nothing is moved. */
  readonly of?: string | Element | Window | Document | PageEvent | undefined;
  /** One rule for both directions, or a horizontal and a vertical one: "flip", "fit", "flipfit", "flipcenter". */
  readonly collision?: string;
  /** Element in which the popup must stay. Defaults to the window. */
  readonly within?: Element;
  /** Called to move the element. The engine then doesn't move it. */
  readonly using?: PositionCallback;
}

export interface PageEvent {
  readonly pageX: number;
  readonly pageY: number;
}

export interface Box {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** Result of positioning a popup at its target. */
export interface PositionFeedback {
  readonly target: Box & { readonly element: EnginePosition['of'] };
  readonly element: Box & { readonly element: HTMLElement };
  /** Side of the popup at which the target is. */
  readonly horizontal: 'left' | 'center' | 'right';
  readonly vertical: 'top' | 'middle' | 'bottom';
  /** Direction in which the edges of popup and target are farther apart. */
  readonly important: 'horizontal' | 'vertical';
}

/** Receives the values for the element's styles `left` and `top`, in pixels. */
export type PositionCallback = (
  position: { readonly left: number; readonly top: number },
  feedback: PositionFeedback,
) => void;
