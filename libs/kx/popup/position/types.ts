/** A point of the page. */
export interface PagePoint {
  readonly x: number;
  readonly y: number;
}

/** How a point of a popup or of its target is named: "start top", or the two words apart. */
export type Alignment = string | { readonly horizontal?: string; readonly vertical?: string };

/** Where components let a page say that a popup goes. Every member, and the whole, may also be JSON text. */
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

/** The same, with all that a component has to know: the value of its `position` option. */
export interface KestrixPosition {
  readonly my: AlignmentPoint;
  readonly at: AlignmentPoint;
  readonly offset: PagePoint;
  readonly collision?: string;
  /** A selector, "window", or a point of the page. */
  readonly of?: string | PagePoint;
  readonly using?: PositionCallback;
}

/** What the position engine takes: "left+10 top" and its like, with left and right only. */
export interface EnginePosition {
  readonly my?: string;
  readonly at?: string;
  /** A selector, an element, the window, or an event that tells a point of the page. Without it, nothing is moved. */
  readonly of?: string | Element | Window | Document | PageEvent | undefined;
  /** One rule for both directions, or the horizontal and the vertical one: "flip", "fit", "flipfit", "flipcenter". */
  readonly collision?: string;
  /** Where the popup has to stay, if not in the window. */
  readonly within?: Element;
  /** Moves the element in place of the engine. */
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

/** How a popup came to stand to its target. */
export interface PositionFeedback {
  readonly target: Box & { readonly element: EnginePosition['of'] };
  readonly element: Box & { readonly element: HTMLElement };
  readonly horizontal: 'left' | 'center' | 'right';
  readonly vertical: 'top' | 'middle' | 'bottom';
  readonly important: 'horizontal' | 'vertical';
}

/** Gets the values for the element's styles `left` and `top`, in pixels. */
export type PositionCallback = (
  position: { readonly left: number; readonly top: number },
  feedback: PositionFeedback,
) => void;
