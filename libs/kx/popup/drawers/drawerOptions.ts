/** The keys of `DrawerOptions` under which the elements are found. */
export const SELECTOR_KEY = 'selector';
export const CONTENT_KEY = 'content';
/** With false under this key nothing moves. */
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
  /** What lies beside the drawer. Without it, both stand in an element with the class "kx-offcanvas-inner-wrapper". */
  readonly content?: string | HTMLElement;
  /** Where the drawer comes from: the start edge. */
  readonly edge?: Edge;
  /** Whether the drawer pushes the content aside, lies over it, or has it do with less width. */
  readonly displayMode?: typeof DISPLAY_MODE_PUSH | typeof DISPLAY_MODE_OVERLAY | typeof DISPLAY_MODE_REFLOW;
  /** How far it comes in, as a length; all of it, without. */
  readonly size?: string;
  /** A modal drawer keeps the user from the content. */
  readonly modality?: 'modal' | 'modeless';
  /** With "focusLoss" it closes when the user turns to something else. */
  readonly autoDismiss?: 'focusLoss' | 'none';
  readonly animate?: boolean;
}
