import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import type { Playable } from '../../plx/anim/playable.ts';
import type { BaseComponent } from '../../plx/component/baseComponent.ts';
import type { EventCallback, Id, Peer } from '../../plx/component/contract.ts';
import type { Container } from '../../plx/scene/container.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import type { ChartAxisView } from './contract.ts';

// Interfaces of the components that are parts of a chart.

/** A part that can be reached with the Tab key. */
export interface KeyboardPart extends BaseComponent {
  /** Whether it contains anything that can have the keyboard focus. */
  isNavigable(): boolean;
  /** Focuses the item with the same ID. `isShown` makes the focus visible. */
  setKeyboardFocus(peer: Peer | undefined, isShown: boolean): void;
}

export type AxisPart = KeyboardPart & ChartAxisView;

export interface LegendPart extends KeyboardPart {
  /** Applies the categories that the chart highlights. */
  readonly processEvent: EventCallback;
}

/** A scrollbar, or the overview chart with its window. Both use the linear scale of their axis. */
export interface RangePart extends Displayable {
  /** Whether the user is dragging it. */
  isDragged(): boolean;
  setViewportRange(min: number, max: number): void;
  /** Shows the selection in the overview chart. */
  select?(selection: readonly Id[]): void;
}

export interface PiePart extends Container {
  __getSlices(): readonly Peer[];
  /** Selects the slices according to the options. */
  setInitialSelection(): void;
  getDisplayAnim(): Playable | undefined;
  /** Adds the animation that starts from the previous pie. */
  animateUpdate(handler: DataAnimationHandler, old: PiePart): void;
}
