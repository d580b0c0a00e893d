/*
 * Draws an open group as a panel with a header and a scroller below it. render stores the size and
 * creates the scroller, so it has to run before getChildArea and getScroller are used. The header
 * shares its width between the label, the badge with the count and the close button, and drops
 * what doesn't fit. The close button and a double click both end in closeDrawer, which changes the
 * view's options.
 */
import type { IconButton } from '../../plx/controls/iconButton.ts';
import type { SimpleScrollableContainer } from '../../plx/controls/simpleScrollableContainer.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Container } from '../../plx/scene/container.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import { Agent } from '../../plx/util/agent.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import type { NBoxGroup } from '../model/groups.ts';
import { describeGroup } from './categoryNode.ts';
import { CountBadge } from './countBadge.ts';
import { FocusablePart } from './focusable.ts';
import { createCloseButton } from './nboxCell.ts';
import { createText, type NBoxView } from './view.ts';

const CLOSE_BUTTON_SIZE = 16;

/** An open group, which shows all its nodes on top of the grid. */
export class NBoxDrawer extends FocusablePart {
  /**
   * Its x and y are 0, because the position goes into the translation of the part. It therefore
   * serves as the box for the focus ring as well.
   */
  #size = new Rectangle();
  #body: SimpleScrollableContainer | undefined;
  #closeButton: IconButton | undefined;

  constructor(
    view: NBoxView,
    readonly group: NBoxGroup,
  ) {
    super(view);
  }

  render(container: Container, { x, y, w, h }: Rectangle): void {
    const { drawerHeaderHeight: headerHeight } = this.view.getLayout();
    const { background, borderColor, borderRadius } = this.view.getStyles().drawerDefaults ?? {};
    this.#size = new Rectangle(0, 0, w, h);
    container.addChild(this);
    this.setTranslate(x, y);
    const backgroundShape = new Rect(this.getCtx(), 0, 0, w, h);
    backgroundShape.setCornerRadius(borderRadius, borderRadius);
    backgroundShape.setFill(new SolidFill(background ?? '#ffffff'));
    backgroundShape.setStroke(new Stroke(borderColor));
    backgroundShape.setPixelHinting(true);
    this.addChild(backgroundShape);
    // The header is outside the scroller, so it stays in place while the nodes scroll. If the
    // drawer is lower than its header, the height of the scroller is 0 rather than negative.
    this.#body = this.view.createScroller(this.getId(), w, Math.max(0, h - headerHeight));
    this.#body.setTranslate(0, headerHeight);
    this.addChild(this.#body);
    this.#renderHeader(w, headerHeight);
    this.setAriaRole('group');
    this.updateAriaLabel();
    this.view.getEventManager().associate(this, this);
  }

  #renderHeader(width: number, height: number): void {
    const context = this.getCtx();
    const isRightToLeft = Agent.isRightToLeft(context);
    const { drawerStartGap, drawerLabelGap, drawerButtonGap } = this.view.getLayout();
    const { labelStyle } = this.view.getStyles().drawerDefaults ?? {};
    // Mirrors a position for right-to-left layouts. In a width of 200, an item of size 16 that
    // starts at 10 gets x = 200 - 10 - 16 = 174.
    const toX = (start: number, size: number) => (isRightToLeft ? width - start - size : start);
    if (width > CLOSE_BUTTON_SIZE) {
      this.#closeButton = createCloseButton(this.view, () => this.closeDrawer());
      // Normally the button keeps its gap to the edge: a width of 200 and a gap of 8 give max(92,
      // 176) = 176. In a narrow drawer it is centered instead: a width of 24 gives max(4, 0) = 4.
      const x = Math.max((width - CLOSE_BUTTON_SIZE) / 2, width - drawerButtonGap - CLOSE_BUTTON_SIZE);
      this.#closeButton?.setTranslate(toX(x, CLOSE_BUTTON_SIZE), (height - CLOSE_BUTTON_SIZE) / 2);
      if (this.#closeButton) this.addChild(this.#closeButton);
    }
    const badge = new CountBadge(this.view, this.group);
    // The space for the button is set aside even if no button was created. With a width of 200,
    // button gaps of 8 and a start gap of 10, 158 remain for label and badge.
    const availableWidth = width - CLOSE_BUTTON_SIZE - 2 * drawerButtonGap - drawerStartGap;
    // The badge has priority over the label, which gets the rest: of 158, a badge of 40 and a
    // label gap of 6 leave 112.
    const hasBadge = availableWidth > badge.width;
    const label = createText(
      context,
      this.view.model.getGroupLabel(this.group),
      labelStyle,
      isRightToLeft ? 'right' : 'left',
    );
    const isShown = TextUtils.fitText(
      label,
      availableWidth - (hasBadge ? badge.width + drawerLabelGap : 0),
      height,
      this,
    );
    // A size of 0 mirrors just the anchor: the left end of the text, or its right end in
    // right-to-left layouts.
    label.setX(toX(drawerStartGap, 0)).setY(height / 2);
    // Until here the badge served to measure its width; without being added it doesn't appear.
    if (!hasBadge) return;
    // Without a visible label the badge moves up to the start gap. With a label 60 wide it starts
    // at 10 + 60 + 6 = 76.
    const badgeX = toX(drawerStartGap + (isShown ? label.getDimensions().w + drawerLabelGap : 0), badge.width);
    badge.setTranslate(badgeX, (height - badge.height) / 2);
    this.addChild(badge);
  }

  /** Returns the area below the header, in the coordinates of the scroll pane. */
  getChildArea(): Rectangle {
    // The y position is just the gap, because the scroller itself already begins below the header.
    // A drawer of 200 by 150 with a header of 30 and a gap of 4 gives an area of 192 by 112.
    const { gridGap: gap, drawerHeaderHeight } = this.view.getLayout();
    const { w, h } = this.#size;
    return new Rectangle(gap, gap, Math.max(0, w - 2 * gap), Math.max(0, h - drawerHeaderHeight - 2 * gap));
  }

  getScroller(): SimpleScrollableContainer {
    if (!this.#body) throw new Error('The drawer is not drawn');
    return this.#body;
  }

  getCloseButton(): IconButton | undefined {
    return this.#closeButton;
  }

  override getId(): string {
    // The suffix keeps the drawer's id apart from that of the bubble, which uses the plain group
    // id.
    return `${this.group.id}_d`;
  }

  isDoubleClickable(): boolean {
    return true;
  }

  handleDoubleClick(): void {
    this.closeDrawer();
  }

  /** Also moves the keyboard focus to the group's bubble. */
  closeDrawer(): void {
    this.view.changeOptions({ _drawer: null }, this.group.id);
  }

  override getBox(): Rectangle {
    return this.#size;
  }

  /** The label says whether all nodes of the group are selected. */
  updateAriaLabel(): void {
    this.setAriaProperty('label', this.getAriaLabel());
  }

  getAriaLabel(): string {
    const { selection = [] } = this.view.getOptions();
    const selected = new KeyAwareSet(selection);
    // Compares the current selection with the members on each call, so updateAriaLabel has to be
    // called again after the selection changes. A group without members counts as selected.
    const isSelected = this.view.model.getMembers(this.group).every(({ id }) => selected.has(id));
    return describeGroup(this.view, this.group, isSelected, true);
  }
}
