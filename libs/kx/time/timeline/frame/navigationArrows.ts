/*
 * Places a previous and a next button at the two ends of the canvas while the timeline shows
 * pages. Rendering creates the buttons once, positions them on each call and then updates which of
 * them are enabled. That last step can also run alone, when only the position within the timeline
 * has changed.
 */
import { Container } from '../../../plx/scene/container.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import type { Timeline } from '../timeline.ts';
import { NAV_BUTTON_WIDTH } from '../timelineStyles.ts';
import { type PageDirection, TimelineNavButton } from './navButton.ts';

interface Arrow {
  readonly node: Container;
  readonly background: Rect;
  readonly button: TimelineNavButton;
}

/** In pixels. The icon is in the middle of the button. */
const [BUTTON_SIZE, ICON_PADDING] = [36, 4];
const DISABLED = 'kx-timeline-nav-arrow-disabled';

/** Buttons at both ends of a timeline with pages. The neighboring pages are visible behind them. */
export class NavigationArrows {
  readonly node: Container;
  readonly #timeline: Timeline;
  #arrows: Readonly<Record<PageDirection, Arrow>> | undefined;

  constructor(timeline: Timeline) {
    this.#timeline = timeline;
    this.node = new Container(timeline.getCtx());
  }

  /**
   * Gives undefined before the first render with pages, and also while the arrows are hidden,
   * because the arrows are kept when the timeline leaves page mode.
   */
  getButton(direction: PageDirection): TimelineNavButton | undefined {
    return this.node.getVisible() ? this.#arrows?.[direction].button : undefined;
  }

  /** `axisOffset` is the position of the axis, next to which the buttons are. */
  render(axisOffset: number): void {
    const timeline = this.#timeline;
    this.node.setVisible(timeline.isDiscreteNavigationMode());
    if (!timeline.isDiscreteNavigationMode()) return;
    // Created on the first render that needs them and reused later, so a new render only moves and
    // resizes them.
    this.#arrows ??= { previous: this.#create('previous'), next: this.#create('next') };
    const [x, y, length] = [timeline.getStartXOffset(), timeline.getStartYOffset(), timeline.getCanvasLength()];
    const ends = [x - NAV_BUTTON_WIDTH, x + length];
    // With x = 50, a length of 600 and a button width of 40, say, the ends are 10 and 650.
    // Previous is at 10 and next at 650; right-to-left swaps the two.
    const [first = 0, last = 0] = timeline.isRTL() ? ends.reverse() : ends;
    for (const [arrow, at] of [
      [this.#arrows.previous, first],
      [this.#arrows.next, last],
    ] as const) {
      arrow.node.setTranslate(at, y);
      arrow.background.setRect(0, 0, NAV_BUTTON_WIDTH, timeline.getCanvasSize());
      const inset = (NAV_BUTTON_WIDTH - BUTTON_SIZE) / 2 + ICON_PADDING;
      // The button is raised by its own size to end at the axis offset, but never gets closer to
      // the top than the inset. With a strip width of 40 the inset is 2 + 4 = 6, so an axis offset
      // of 30 gives 6 and one of 100 gives 64.
      arrow.button.setTranslate(inset, Math.max(inset, axisOffset - BUTTON_SIZE));
    }
    this.checkDisabled();
  }

  /** Disables the buttons that lead to no other page. */
  checkDisabled(): void {
    // Makes the call harmless before the first render and in timelines without pages.
    if (!this.#arrows || !this.#timeline.isDiscreteNavigationMode()) return;
    const { previous, next } = this.#arrows;
    this.#enable(previous, this.#timeline.startPanAllowed());
    this.#enable(next, this.#timeline.endPanAllowed());
  }

  #enable({ node, button }: Arrow, isEnabled: boolean): void {
    if (isEnabled) node.removeClassName(DISABLED);
    else node.addClassName(DISABLED);
    button.setEnabled(isEnabled);
  }

  #create(direction: PageDirection): Arrow {
    const timeline = this.#timeline;
    const node = new Container(timeline.getCtx(), 'g', direction === 'next' ? 'nextNavContainer' : 'prevNavContainer');
    node.setClassName(`kx-timeline-nav-arrow kx-timeline-nav-arrow-${direction}`);
    const background = new Rect(timeline.getCtx());
    background.setClassName('kx-timeline-nav-ground');
    const button = new TimelineNavButton(timeline, direction);
    timeline.getEventManager().associate(button, button);
    for (const part of [background, button]) node.addChild(part);
    this.node.addChild(node);
    return { node, background, button };
  }
}
