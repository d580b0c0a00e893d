/*
 * Draws a group of nodes as one square with an optional indicator, the number of members and, if
 * there is room, a label. Colors and icon come from getLookOf, which the badge in the drawer uses
 * too, so the closed and the open group look alike. The constructor only stores its arguments;
 * render builds the shapes and texts and then applies the highlight, which rewrites the count. A
 * double click changes the view's options rather than drawing anything here.
 */
import { formatWhole } from '../../charts/axis/valueFormatter.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Container } from '../../plx/scene/container.ts';
import { Displayable } from '../../plx/scene/displayable.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import type { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { OutputText } from '../../plx/text/outputText.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import { ResourceUtils } from '../../plx/util/resourceUtils.ts';
import { getGroupLook, type NBoxGroup } from '../model/groups.ts';
import { createMarker } from './marker.ts';
import { SelectablePart } from './selectable.ts';
import { createText, getContrastTo, type NBoxView } from './view.ts';

/**
 * Collects the inputs for getGroupLook from the options and styles. The node color and otherColor
 * have fallbacks, but indicatorColor has none, and callers test the resulting value to decide
 * whether to draw an indicator.
 */
export function getLookOf(view: NBoxView, group: NBoxGroup) {
  const { groupAttributes, otherColor = '#636363' } = view.getOptions();
  const { color = '#ffffff', indicatorColor, indicatorIconDefaults: icon = {} } = view.getStyles().nodeDefaults ?? {};
  return getGroupLook(group, view.model.getMembers(group), {
    groupAttributes,
    color,
    indicatorColor,
    otherColor,
    icon,
  });
}

/**
 * Kept free at both sides of a text, and taken twice from the height that is left for the name.
 */
const TEXT_GAP = 2;

/** A bubble that represents several similar nodes. It opens as a drawer. */
export class NBoxCategoryNode extends SelectablePart {
  /**
   * Kept so that updateHighlight can change the number without laying out the texts again.
   * Undefined before render, and after it if the number didn't fit.
   */
  #count: OutputText | undefined;

  constructor(
    view: NBoxView,
    readonly group: NBoxGroup,
    private readonly side: number,
  ) {
    super(view);
  }

  getSideLength(): number {
    return this.side;
  }

  /**
   * The origin of the part is the center of the square, so x and y are the center, not a corner.
   * The opacity applies to the fill of the frame alone; strip, marker and texts stay opaque.
   */
  render(container: Container, x: number, y: number, alpha = 1): void {
    const [context, side] = [this.getCtx(), this.side];
    container.addChild(this);
    this.setTranslate(x, y);
    const look = getLookOf(this.view, this.group);
    const frame = this.createFrame(this.getBox());
    frame.setFill(new SolidFill(look.color, alpha));
    this.addChild(frame);
    const hasIndicator = side > 24 && (look.indicatorColor || look.icon);
    // A side of 40 gives an indicator height of 10. At a side of 24 or less the height is 0, which
    // skips both the strip and the marker below and leaves the whole square to the texts.
    const indicatorHeight = hasIndicator ? side / 4 : 0;
    // The marker lies on the strip if there is one, otherwise directly on the frame, so its
    // contrast color must be derived from whichever is behind it.
    const background = look.indicatorColor ?? look.color;
    if (indicatorHeight && look.indicatorColor) {
      const strip = new Rect(context, -side / 2, -side / 2, side, indicatorHeight);
      strip.setFill(new SolidFill(look.indicatorColor));
      strip.setMouseEnabled(false);
      this.addChild(strip);
    }
    if (indicatorHeight && look.icon) {
      // With a side of 40 the marker is 7 wide and high, and its center is at y = -20 + 5 = -15,
      // the middle of the strip.
      const size = indicatorHeight * 0.7;
      const box = { x: 0, y: -side / 2 + indicatorHeight / 2, w: size, h: size };
      this.addChild(createMarker(context, box, look.icon, getContrastTo(this.view, background), background));
    }
    this.#renderTexts(indicatorHeight, getContrastTo(this.view, look.color));
    this.setCursor('pointer');
    // Must follow #renderTexts, which sets #count. Otherwise a new bubble would show the number of
    // all members even if some are highlighted.
    this.updateHighlight();
    this.setAriaRole('img');
    this.setAriaProperty('label', this.getAriaLabel());
    this.view.getEventManager().associate(this, this);
  }

  /** Shows the number of nodes and, if there is enough space, the group's label. */
  #renderTexts(indicatorHeight: number, color: string): void {
    const { categoryLabelStyle, labelStyle } = this.view.getStyles().nodeDefaults ?? {};
    // Returns the text only if it fits, so the results below also tell which texts take up space.
    const write = (text: string, style: CSSStyle | undefined, maxHeight: number) => {
      const node = createText(this.getCtx(), text, style, 'center');
      node.setFill(new SolidFill(color));
      return TextUtils.fitText(node, this.side - 2 * TEXT_GAP, maxHeight, this, text.length) ? node : undefined;
    };
    const availableHeight = this.side - indicatorHeight;
    const count = write(formatWhole(this.group.members.length), categoryLabelStyle, availableHeight);
    const height = count?.getDimensions().h ?? 0;
    const label = this.getLabel();
    // The count has priority: the name is tried only once the count fits, and gets the height left
    // over. With a side of 40, an indicator of 10 and a count 12 high, that is 30 - 12 - 4 = 14.
    const name = count && label ? write(label, labelStyle, availableHeight - height - 2 * TEXT_GAP) : undefined;
    // Centers both texts as a block below the indicator, with the name above the count. With a
    // side of 40, an indicator of 10, a count 12 high and a name 10 high, the count is centered at
    // y = 11 - 1 = 10 and the name at y = -1, so the block runs from -6 to 16 in the free area
    // from -10 to 20.
    count?.setY((indicatorHeight + (name?.getDimensions().h ?? 0)) / 2);
    name?.setY((indicatorHeight - height) / 2);
    this.#count = count;
  }

  override getBox(): Rectangle {
    return new Rectangle(-this.side / 2, -this.side / 2, this.side, this.side);
  }

  override getId(): string {
    return this.group.id;
  }

  getLabel(): string {
    return this.view.model.getGroupLabel(this.group);
  }

  getCategories(): readonly string[] {
    return this.view.model.getSharedCategories(this.group);
  }

  protected override isHighlighted(): boolean {
    return this.#countHighlighted() > 0;
  }

  /** Shows the number of highlighted members, or of all members if none are highlighted. */
  override updateHighlight(): void {
    super.updateHighlight();
    this.#count?.setTextString(formatWhole(this.#countHighlighted() || this.group.members.length));
  }

  /**
   * Counts anew on each call, so a change of the highlighting in the model needs no reset here.
   */
  #countHighlighted(): number {
    const { model } = this.view;
    return model.getMembers(this.group).filter((member) => model.isHighlighted(member)).length;
  }

  isDoubleClickable(): boolean {
    return true;
  }

  handleDoubleClick(): void {
    this.openDrawer();
  }

  /**
   * The open drawer is part of the options, identified by the group's id. NBoxDrawer sets the same
   * option to null to close it.
   */
  openDrawer(): void {
    this.view.changeOptions({ _drawer: { id: this.group.id } });
  }

  getShortDesc(): string {
    return this.getLabel();
  }

  getDatatip(): string {
    // An empty label also falls back to the general word for a group, because the operator is ||
    // and not ??.
    const name = this.getLabel() || this.view.getOptions().translations?.labelGroup;
    return `${name}: ${formatWhole(this.group.members.length)}`;
  }

  getAriaLabel(): string {
    return describeGroup(this.view, this.group, this.isSelected(), false);
  }
}

/** Returns the description of an open or closed group for screen readers. */
export function describeGroup(view: NBoxView, group: NBoxGroup, isSelected: boolean, isOpen: boolean): string {
  const texts = view.getOptions().translations ?? {};
  const { labelAndValue, labelGroup, labelSize, stateSelected = '', stateUnselected = '' } = texts;
  const { stateExpanded = '', stateCollapsed = '' } = texts;
  const name = view.model.getGroupLabel(group);
  // A group without a label is described by the general word alone, so the pattern for label and
  // value isn't filled with an empty name.
  const label = name ? ResourceUtils.format(labelAndValue, [labelGroup, name]) : labelGroup;
  return Displayable.generateAriaLabel(label, [
    isSelected ? stateSelected : stateUnselected,
    isOpen ? stateExpanded : stateCollapsed,
    ResourceUtils.format(labelAndValue, [labelSize, formatWhole(group.members.length)]) ?? '',
  ]);
}
