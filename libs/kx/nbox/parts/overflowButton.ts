/*
 * Draws a button that fills the rectangle it is given and passes activation on to its cell. A
 * click on the icon button and a double click on the part both end in the cell's own double click
 * handler, so the cell alone decides what happens. The icon exists only if the resources name one,
 * but the part gets its role, label and event registration either way.
 */
import { IconButton } from '../../plx/controls/iconButton.ts';
import { Point } from '../../plx/geom/point.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Container } from '../../plx/scene/container.ts';
import { ToolkitUtils } from '../../plx/scene/toolkitUtils.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { FocusablePart } from './focusable.ts';
import type { NBoxCell } from './nboxCell.ts';
import type { NBoxView } from './view.ts';

const [ICON_WIDTH, ICON_HEIGHT] = [34, 9];

/** Represents the nodes for which a cell has no space. A click maximizes the cell to show them. */
export class NBoxOverflowButton extends FocusablePart {
  /**
   * Empty until the part is rendered, so the box is meaningful only after that.
   */
  #size = new Rectangle();
  #button: IconButton | undefined;

  constructor(
    view: NBoxView,
    private readonly cell: NBoxCell,
  ) {
    super(view);
    // Derived from the cell's id, so it differs from the cell's and stays the same when the n-box
    // is rendered again.
    this.setId(`${cell.getId()}#overflow`);
  }

  render(container: Container, { x, y, w, h }: Rectangle): void {
    const context = this.getCtx();
    const { _resources = {} } = this.view.getOptions();
    const style =
      typeof _resources.overflow === 'string' ? ToolkitUtils.getIconStyle(context, _resources.overflow) : undefined;
    this.#size = new Rectangle(0, 0, w, h);
    container.addChild(this);
    this.setTranslate(x, y);
    if (style) {
      // Shrinks the icon to fit but never enlarges it. A width of 17 and a height of 20 give a
      // factor of 0.5 and a size of 17.
      const size = ICON_WIDTH * Math.min(1, w / ICON_WIDTH, h / ICON_HEIGHT);
      const background = new Rect(context, 0, 0, w, h);
      const callback = () => this.cell.handleDoubleClick();
      this.#button = new IconButton(
        context,
        'borderless',
        { style, size, pos: new Point(w / 2, h / 2) },
        { background, callback },
      );
      this.#button.setEnabled(this.cell.isDoubleClickable());
      this.addChild(this.#button);
    }
    this.setAriaRole('button');
    this.setAriaProperty('label', this.getAriaLabel());
    this.view.getEventManager().associate(this, this);
  }

  getParentCell(): NBoxCell {
    return this.cell;
  }

  /**
   * Undefined before rendering, and also afterwards if there is no overflow icon.
   */
  getButton(): IconButton | undefined {
    return this.#button;
  }

  handleDoubleClick(): void {
    this.cell.handleDoubleClick();
  }

  override getBox(): Rectangle {
    return this.#size;
  }

  getDatatip(): string | undefined {
    return this.view.getOptions().translations?.labelAdditionalData;
  }

  getAriaLabel(): string | undefined {
    return this.getDatatip();
  }
}
