/*
 * Provides the chevron button with which a legend section is opened or closed. The constructor
 * reads the section's state once and derives the picture, tooltip and expanded property from it;
 * after that, only the chevron's color follows the pointer. What a press does is left to the
 * callback. For keyboard navigation, the button acts as a peer among the legend's other keyboard
 * objects.
 */
import type { Peer } from '../../plx/component/contract.ts';
import { type ButtonCallback, Pressable } from '../../plx/controls/pressable.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import { KeyboardHandler } from '../../plx/input/keyboard/keyboardHandler.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Path } from '../../plx/shapes/path.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { isKeyboardEvent } from '../items/itemEventManager.ts';
import type { Legend } from './legend.ts';
import { isCollapsed, type PlacedButton } from './legendLayout.ts';

const TARGET_SIZE = 44;
const pictures = { open: 'M3 6l5 5l5 -5', closed: 'M6 3l5 5l-5 5', closedRightToLeft: 'M10 3l-5 5l5 5' } as const;
const PICTURE_SIZE = 16;

/** A button that expands and collapses a section of a legend. */
export class CollapseButton extends Pressable implements Peer {
  readonly #legend: Legend;
  readonly #placed: PlacedButton;
  readonly #chevron: Path;

  constructor(legend: Legend, placed: PlacedButton, callback: ButtonCallback) {
    // A path of 0 and 2 gives the id "section 0 2".
    super(legend.getCtx(), `section ${placed.path.join(' ')}`);
    this.#legend = legend;
    this.#placed = placed;
    const { x, y, w, h } = placed.box;
    // The target shares the center of the box but may extend beyond it. For a box 16 wide at x =
    // 100, it runs from 86 to 130.
    const target = new Rect(
      legend.getCtx(),
      x + (w - TARGET_SIZE) / 2,
      y + (h - TARGET_SIZE) / 2,
      TARGET_SIZE,
      TARGET_SIZE,
    );
    target.setInvisibleFill();
    // The closed chevron points in the reading direction, so right-to-left text needs a mirrored
    // picture.
    const closed = legend.getCtx().getReadingDirection() === 'rtl' ? 'closedRightToLeft' : 'closed';
    this.#chevron = new Path(legend.getCtx(), pictures[isCollapsed(placed.section) ? closed : 'open']);
    this.#chevron.setTranslate(x + (w - PICTURE_SIZE) / 2, y + (h - PICTURE_SIZE) / 2);
    this.#chevron.setFill();
    this.addChild(this.#chevron);
    // Added after the chevron, so that the larger target lies on top of it.
    this.addChild(target);
    this.setCallback(callback);
    const { tooltipExpand, tooltipCollapse } = legend.getOptions().translations ?? {};
    this.setTooltip(isCollapsed(placed.section) ? tooltipExpand : tooltipCollapse);
    this.setAriaProperty('expanded', !isCollapsed(placed.section));
    // Gives the chevron its first stroke, so it has to run after the path has been created.
    this.showState();
  }

  getSection(): PlacedButton['section'] {
    return this.#placed.section;
  }

  getDisplayable(): Displayable {
    return this;
  }

  getTargetElem(): Element {
    return this.getElem();
  }

  /**
   * Uses the visible box rather than the larger target, in the legend's coordinates unless another
   * space is given.
   */
  getKeyboardBoundingBox(space?: Displayable): Rectangle {
    const { x, y, w, h } = this.#placed.box;
    return this.ConvertCoordSpaceRect(new Rectangle(x, y, w, h), space ?? this.#legend);
  }

  getNextNavigable(event: BaseEvent): Peer | undefined {
    // Only keyboard events move on to another object; for other events, the button itself remains
    // current.
    return isKeyboardEvent(event)
      ? KeyboardHandler.getNextNavigable<Peer>(this, event, this.#legend.__getKeyboardObjects(), {
          ignoresBounds: true,
        })
      : this;
  }

  protected override showState(): void {
    const isPointedAt = this.isOver || this.isDown;
    this.#chevron.setStroke(
      new Stroke(isPointedAt ? 'var(--accent, currentColor)' : 'var(--ink-2, currentColor)', 1, 2),
    );
  }
}
