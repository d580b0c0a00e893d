import { fadeIn } from '../kernel/animation/animationUtils.ts';

/** One view that takes the place of another. */
export interface Swap {
  /** The module. */
  readonly node: HTMLElement;
  /** Nothing was shown before. */
  readonly isInitial: boolean;
  readonly oldViewModel: object | undefined;
  readonly newViewModel: object | undefined;
}

/** Elements in the page that hold a view while it moves, and nothing else. */
export interface ViewParents {
  readonly newViewParent?: Element;
  readonly oldViewParent?: Element;
}

export interface PreparedSwap extends Swap, Required<ViewParents> {
  readonly oldViewNodes: readonly Node[];
  /** What an animation leaves undone of these two is done when it has ended. */
  removeOldView(): void;
  insertNewView(): void;
}

export interface ModuleAnimation {
  canAnimate?(swap: Swap): boolean;
  /** Without an element for the new view, that goes to its place at once, and the old one goes before. */
  prepareAnimation(swap: Swap): ViewParents | undefined;
  animate(swap: PreparedSwap): Promise<unknown>;
}

/** A movement of the module itself would carry off what the view keeps at the edges of the window. */
const fade: ModuleAnimation = {
  canAnimate: ({ isInitial }) => !isInitial,
  prepareAnimation: () => undefined,
  animate: ({ node }) => fadeIn(node),
};

/** Ready for the property `animation` of a module. */
export const ModuleAnimations = { fade } as const;
