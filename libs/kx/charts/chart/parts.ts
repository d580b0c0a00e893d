import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import type { Playable } from '../../plx/anim/playable.ts';
import type { BaseComponent } from '../../plx/component/baseComponent.ts';
import type { EventCallback, Id, Peer } from '../../plx/component/contract.ts';
import type { Container } from '../../plx/scene/container.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import type { ChartAxisView } from './contract.ts';

// What the chart asks of the components that are drawn as parts of it.

/** A part that the Tab key leads to. */
export interface KeyboardPart extends BaseComponent {
  /** Whether anything in it can have the keyboard. */
  isNavigable(): boolean;
  /** Focuses the item that has the same id, with its mark if that is wanted. */
  setKeyboardFocus(peer: Peer | undefined, isShown: boolean): void;
}

export type AxisPart = KeyboardPart & ChartAxisView;

export interface LegendPart extends KeyboardPart {
  /** Takes over which categories the chart highlights. */
  readonly processEvent: EventCallback;
}

/** A scrollbar, or the small chart with its window. Both count on the linear scale of their axis. */
export interface RangePart extends Displayable {
  /** Whether the user holds it. */
  isDragged(): boolean;
  setViewportRange(min: number, max: number): void;
  /** Shows in the small chart what is selected. */
  select?(selection: readonly Id[]): void;
}

export interface PiePart extends Container {
  __getSlices(): readonly Peer[];
  /** Selects the slices that the options have selected. */
  setInitialSelection(): void;
  getDisplayAnim(): Playable | undefined;
  /** Adds how it comes from the pie before. */
  animateUpdate(handler: DataAnimationHandler, old: PiePart): void;
}
