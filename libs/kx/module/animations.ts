import { fadeIn } from '../kernel/animation/animationUtils.ts';

/** Replacement of one view by another. */
export interface Swap {
  /** Element of the module. */
  readonly node: HTMLElement;
  /** True if no view was shown before. */
  readonly isInitial: boolean;
  readonly oldViewModel: object | undefined;
  readonly newViewModel: object | undefined;
}

/** Elements in the page that hold the views during the animation. They must contain nothing else. */
export interface ViewParents {
  readonly newViewParent?: Element;
  readonly oldViewParent?: Element;
}

export interface PreparedSwap extends Swap, Required<ViewParents> {
  readonly oldViewNodes: readonly Node[];
  /**
   * The animation can call this function and `insertNewView`. If it doesn't, the module takes these steps after the
   * animation.
   */
  removeOldView(): void;
  insertNewView(): void;
}

export interface ModuleAnimation {
  canAnimate?(swap: Swap): boolean;
  /**
   * Returns the elements that hold the views during the animation. Without a `newViewParent`, the new view replaces the
   * old one before the animation starts.
   */
  prepareAnimation(swap: Swap): ViewParents | undefined;
  animate(swap: PreparedSwap): Promise<unknown>;
}

/**
 * Only fades: moving the module would also move elements that the view positions at the edges of the window. Begins
 * with the view partly visible. Otherwise, each change of views would flash an empty page.
 */
const fade: ModuleAnimation = {
  canAnimate: ({ isInitial }) => !isInitial,
  prepareAnimation: () => undefined,
  animate: ({ node }) => fadeIn(node, { startOpacity: 0.4, duration: '120ms' }),
};

/** Predefined animations for the `animation` property of a module. */
export const ModuleAnimations = { fade } as const;
