/** Keys of `DrawerOptions` that refer to elements. */
export const SELECTOR_KEY = 'selector';
export const CONTENT_KEY = 'content';
/** Key of the option that turns off animations if it's false. */
export const ANIMATE_KEY = 'animate';

export const EDGE_START = 'start';
export const EDGE_END = 'end';
export const EDGE_TOP = 'top';
export const EDGE_BOTTOM = 'bottom';

export const DISPLAY_MODE_PUSH = 'push';
export const DISPLAY_MODE_OVERLAY = 'overlay';
export const DISPLAY_MODE_REFLOW = 'reflow';

export const OPEN_SELECTOR = 'kx-offcanvas-open';
export const TRANSITION_SELECTOR = 'kx-offcanvas-transition';
export const REFLOW_TRANSITION_SELECTOR = 'kx-offcanvas-reflow-transition';
export const REFLOW_WRAPPER_SELECTOR = 'kx-offcanvas-reflow-wrapper';
export const GLASSPANE_DIM_SELECTOR = 'kx-offcanvas-glasspane-dim';

export const VETO_BEFOREOPEN_MSG = 'kxbeforeopen: the drawer may not open';
export const VETO_BEFORECLOSE_MSG = 'kxbeforeclose: the drawer may not close';

export const edges = [EDGE_START, EDGE_END, EDGE_TOP, EDGE_BOTTOM] as const;
export type Edge = (typeof edges)[number];

export interface DrawerOptions {
  /** The drawer, or a selector that finds it. */
  readonly selector: string | HTMLElement;
  /**
   * The content beside the drawer. Must be omitted if both are in an element with the class
   * "kx-offcanvas-inner-wrapper".
   */
  readonly content?: string | HTMLElement;
  /** Edge at which the drawer opens. Defaults to "start". */
  readonly edge?: Edge;
  /** Whether the drawer pushes the content aside, covers it, or reduces its width. */
  readonly displayMode?: typeof DISPLAY_MODE_PUSH | typeof DISPLAY_MODE_OVERLAY | typeof DISPLAY_MODE_REFLOW;
  /** Visible size of the open drawer, as a CSS length. Defaults to its full size. */
  readonly size?: string;
  /** A modal drawer blocks the content. */
  readonly modality?: 'modal' | 'modeless';
  /** With "focusLoss", the drawer closes when the user clicks or focuses something else. */
  readonly autoDismiss?: 'focusLoss' | 'none';
  readonly animate?: boolean;
}
