/*
 * Draws the label of one gantt row with its background, its stretch of gridline and, where the row
 * can expand, a toggle button, and answers keyboard, tooltip and screen reader requests for it.
 * `render` stores the layout object it gets and builds text and button anew from it, while the
 * node, background and gridline last until `remove`. The other methods read that stored object, so
 * they describe the latest render. `measure` needs no instance and shares the style, indent and
 * custom content helpers with `render`, so both work from the same inputs.
 */
import type { Peer } from '../../../plx/component/contract.ts';
import { CustomContent } from '../../../plx/component/customContent.ts';
import { IconButton } from '../../../plx/controls/iconButton.ts';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import { KeyboardFocusEffect } from '../../../plx/input/keyboard/keyboardFocusEffect.ts';
import { Container } from '../../../plx/scene/container.ts';
import { Displayable } from '../../../plx/scene/displayable.ts';
import { ToolkitUtils } from '../../../plx/scene/toolkitUtils.ts';
import { Line } from '../../../plx/shapes/line.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import { OutputText } from '../../../plx/text/outputText.ts';
import { TextUtils } from '../../../plx/text/textUtils.ts';
import type { Gantt } from '../gantt.ts';
import {
  ROW_LABEL_BUTTON_CONTENT_GAP_SIZE,
  ROW_LABEL_BUTTON_SIZE,
  ROW_LABEL_INDENT,
  ROW_LABEL_PADDING,
} from '../ganttStyles.ts';
import type { RowLayoutObject } from '../layout/layoutObjects.ts';
import { getStyleClass } from '../styleClasses.ts';
import { getRowContext } from '../task/taskContexts.ts';
import { toStyle } from '../task/taskLooks.ts';
import type { GanttRowAxis } from './ganttRowAxis.ts';

/**
 * The application's `rowLabelStyle` replaces this string as a whole, so a style that sets only a
 * color gets no font size from here.
 */
const DEFAULT_STYLE = 'font-size: 14px; color: var(--ink, #333333)';
const ICON_SIZE = 14;

function getStyle(gantt: Gantt, { data }: RowLayoutObject): CSSStyle {
  const style = new CSSStyle(gantt.getOptions().styleDefaults?.rowLabelStyle ?? DEFAULT_STYLE);
  // Parsed last, so that the row's own style goes on top of the general one.
  style.parseInlineStyle(data.labelStyle);
  return style;
}

/** Indentation of the label. In a hierarchy, every label leaves room for the button. */
function getIndent(gantt: Gantt, { depth }: RowLayoutObject): number {
  if (!gantt.isRowsHierarchical()) return 0;
  // The button sits in front of this offset, at the depth indent alone. Rows without a button get
  // the same offset, so labels at one depth line up.
  return depth * ROW_LABEL_INDENT + ROW_LABEL_BUTTON_SIZE + ROW_LABEL_BUTTON_CONTENT_GAP_SIZE;
}

/** The label of a row, with the button that expands it. */
export class GanttRowLabelContent implements Peer {
  readonly #gantt: Gantt;
  readonly #axis: GanttRowAxis;
  readonly #node: Container;
  readonly #background: Rect;
  readonly #gridline: Line;
  /**
   * Replaced on each render. Callbacks read it when they run, so they act on the current row
   * state.
   */
  #rowObj: RowLayoutObject;
  #content: Displayable | undefined;
  #button: IconButton | undefined;
  /**
   * Exists only while the focus effect is shown, and so also serves as the flag for it.
   */
  #focusRing: KeyboardFocusEffect | undefined;

  constructor(gantt: Gantt, axis: GanttRowAxis, rowObj: RowLayoutObject) {
    const context = gantt.getCtx();
    this.#gantt = gantt;
    this.#axis = axis;
    this.#rowObj = rowObj;
    this.#node = new Container(context);
    this.#node.setAriaRole('img');
    this.#background = new Rect(context);
    this.#background.setClassName(getStyleClass('row'));
    this.#gridline = new Line(context);
    this.#gridline.setClassName(getStyleClass('hgridline'));
    this.#gridline.setPixelHinting(true);
    // The background goes in first, so that it lies beneath the gridline and the content that
    // `render` adds later.
    this.#node.addChild(this.#background);
    this.#node.addChild(this.#gridline);
    gantt.getEventManager().associate(this.#node, this);
  }

  /** Returns the width of the label without padding. Custom labels are drawn to measure them. */
  static measure(gantt: Gantt, rowObj: RowLayoutObject): number {
    const indent = getIndent(gantt, rowObj);
    if (!gantt.getOptions().rowAxis?.label?.renderer) {
      return indent + TextUtils.getTextStringWidth(gantt.getCtx(), rowObj.data.label, getStyle(gantt, rowObj));
    }
    const content = createCustomContent(gantt, rowObj, -1);
    // The content joins the scene just long enough to be measured.
    gantt.addChild(content);
    const { x, w } = content.getDimensions();
    content.removeFromParent();
    // What counts is the right edge, not the width: content that is 50 wide and starts at x = 4
    // needs 54. Content that lies wholly left of its origin counts as 0.
    return indent + Math.max(0, x + w);
  }

  getLayoutObject(): RowLayoutObject {
    return this.#rowObj;
  }

  /**
   * `formerY` matters only for a label that isn't in the scene yet: it's the position from which
   * the label moves to its row. Without it, the row itself counts as new.
   */
  render(rowObj: RowLayoutObject, formerY?: number): void {
    this.#rowObj = rowObj;
    const width = this.#axis.getWidth();
    this.#background.setRect(0, 0, width, rowObj.height);
    // In a row 30 high the line is centered on 30.5, so a one-pixel line fills the pixel from 30
    // to 31 instead of blurring over two.
    this.#renderGridline(width, rowObj.height + 0.5);
    this.#content?.removeFromParent();
    const indent = getIndent(this.#gantt, rowObj);
    // Padding is taken off both sides but the indent only once. A width of 200 with a padding of 8
    // and an indent of 40 would leave 144. A very narrow axis gives 0 rather than a negative
    // width.
    const availableWidth = Math.max(0, width - 2 * ROW_LABEL_PADDING - indent);
    this.#content = this.#createContent(availableWidth);
    this.#positionContent(this.#content, ROW_LABEL_PADDING + indent);
    this.#renderButton(ROW_LABEL_PADDING + rowObj.depth * ROW_LABEL_INDENT);
    this.#node.setAriaProperty('label', this.getAriaLabel());
    // Read before the node is added, because the missing parent is what tells a new label from an
    // updated one.
    const isNew = !this.#node.getParent();
    if (isNew) this.#axis.addLabel(this.#node);
    const getPosition = () => [this.#node.getTranslateY()];
    const setPosition = ([y = 0]: readonly number[]) => this.#node.setTranslateY(y);
    const animations = this.#gantt.getAnimationManager();
    // A new label with a `formerY` of 80 and a row at 120 slides from 80 to 120. Without `formerY`
    // it starts at 120 and stays there, and only the fade below makes it appear gradually.
    animations.animate(this.#node, getPosition, setPosition, [rowObj.y], isNew ? [formerY ?? rowObj.y] : undefined);
    const isNewRow = isNew && formerY === undefined;
    if (isNewRow && animations.getAnimationMode() === 'dataChange') animations.fadeIn(this.#node);
  }

  remove(): void {
    // The node stays in the scene until the fade ends, and mustn't react to the pointer meanwhile.
    this.#node.setMouseEnabled(false);
    this.#gantt.getAnimationManager().fadeOut(this.#node, () => {
      this.#node.removeFromParent();
      this.#node.destroy();
    });
  }

  getDisplayables(): readonly Displayable[] {
    return [this.#node];
  }

  getTargetElem(): Element {
    return this.#node.getElem();
  }

  getKeyboardBoundingBox(space: Displayable = this.#gantt.getCtx().getStage()): Rectangle {
    // Covers the full width of the axis and height of the row, not just the text.
    const box = new Rectangle(0, 0, this.#axis.getWidth(), this.#rowObj.height);
    return this.#node.ConvertCoordSpaceRect(box, space);
  }

  isUnrelatedToSelection(): boolean {
    return true;
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#focusRing !== undefined;
  }

  showKeyboardFocusEffect(): void {
    this.#gantt.scrollRowIntoView(this.#rowObj);
    // Inset by 2 on each side, so a label of 200 by 30 gets a ring of 196 by 26 that stays inside
    // the row.
    const box = new Rectangle(2, 2, this.#axis.getWidth() - 4, this.#rowObj.height - 4);
    this.#focusRing ??= new KeyboardFocusEffect(this.#gantt.getCtx(), this.#node, box, { isOnTop: true });
    this.#focusRing.show();
  }

  hideKeyboardFocusEffect(): void {
    this.#focusRing?.hide();
    // Dropping the ring makes the next call of `showKeyboardFocusEffect` build one for the size
    // that the row has then.
    this.#focusRing = undefined;
  }

  getTooltip(): string | undefined {
    // Only shortened text needs a tooltip. Custom content isn't an `OutputText`, so it gets none.
    return this.#content instanceof OutputText && this.#content.isTruncated() ? this.#rowObj.data.label : undefined;
  }

  getAriaLabel(): string {
    const { translations = {} } = this.#gantt.getOptions();
    const { data, depth, expanded } = this.#rowObj;
    // The context is passed as a function, so it's built only if the description asks for it.
    const description = Displayable.resolveShortDesc(data.shortDesc, () => ({
      data: getRowContext(this.#gantt, this.#rowObj).rowData,
      itemData: data._itemData,
    }));
    const level = this.#gantt.isRowsHierarchical() ? `${translations.labelLevel} ${depth}, ` : '';
    // Rows that can't expand have `expanded` undefined and would read as collapsed here. The check
    // below leaves the state out for them.
    const state = expanded ? translations.stateExpanded : translations.stateCollapsed;
    return Displayable.generateAriaLabel(
      `${level}${description || (data.label ?? '')}`,
      expanded === undefined || !state ? [] : [state],
    );
  }

  getNextNavigable(event: BaseEvent): Peer | undefined {
    return this.#gantt.getNavigation().getNextOfRowLabel(this, event);
  }

  /** Continues the gridline of the row below its label. */
  #renderGridline(width: number, y: number): void {
    this.#gridline.setX2(width).setY1(y).setY2(y);
    this.#gridline.setVisible(this.#gantt.getOptions().gridlines?.horizontal === 'visible');
  }

  #createContent(availableWidth: number): Displayable {
    const { data, height } = this.#rowObj;
    if (this.#gantt.getOptions().rowAxis?.label?.renderer)
      return createCustomContent(this.#gantt, this.#rowObj, availableWidth);
    const text = new OutputText(this.#gantt.getCtx(), data.label);
    text.setCSSStyle(getStyle(this.#gantt, this.#rowObj));
    // Set inline as well, since style sheets override the attributes that `setCSSStyle` sets.
    text.setStyle(toStyle(data.labelStyle));
    text.setClassName(getStyleClass('rowLabel'));
    text.setY(height / 2);
    text.alignMiddle();
    if (this.#gantt.isRTL()) text.alignRight();
    // The text enters the node here, through the last argument. `#positionContent` only adds
    // custom content.
    TextUtils.fitText(text, availableWidth, height, this.#node);
    return text;
  }

  /** `start` is the distance from the left, or from the right in right-to-left pages. */
  #positionContent(content: Displayable, start: number): void {
    // With an axis 200 wide, a start of 40 gives 160 in right-to-left pages, where it's the right
    // edge of the text because of `alignRight`.
    const x = this.#gantt.isRTL() ? this.#axis.getWidth() - start : start;
    if (content instanceof OutputText) {
      content.setX(x);
      return;
    }
    this.#node.addChild(content);
    const { y, h } = content.getDimensions();
    // Subtracting `y` makes up for content that doesn't begin at its own origin. In a row 40 high,
    // content with y = 5 and h = 20 is moved by 5, so it spans 10 to 30.
    content.setTranslate(x, (this.#rowObj.height - h) / 2 - y);
  }

  #renderButton(start: number): void {
    this.#button?.removeFromParent();
    this.#button = undefined;
    const { expanded, height } = this.#rowObj;
    if (expanded === undefined) return;
    const context = this.#gantt.getCtx();
    const style = ToolkitUtils.getIconStyle(context, expanded ? 'kx-gantt-icon-expanded' : 'kx-gantt-icon-collapsed');
    if (!style) return;
    // The button is large enough for a finger, around a small icon.
    const size = ROW_LABEL_BUTTON_SIZE;
    // Coordinates are relative to the icon. With a button size of 24 and a row 30 high, the
    // background starts at -5 and -8. The translation below adds 5 and 8 again, so it fills the
    // row from top to bottom.
    const background = new Rect(context, (ICON_SIZE - size) / 2, (ICON_SIZE - height) / 2, size, height);
    const callback = () => this.#gantt.getEventManager().toggleRowExpandCollapse(this.#rowObj);
    this.#button = new IconButton(context, 'borderless', { style, size: ICON_SIZE }, { background, callback });
    // `start` is measured from the right here: with a width of 200, a start of 10 and a size of
    // 24, the button spans 166 to 190.
    const x = this.#gantt.isRTL() ? this.#axis.getWidth() - start - size : start;
    this.#button.setTranslate(x + (size - ICON_SIZE) / 2, (height - ICON_SIZE) / 2);
    this.#node.addChild(this.#button);
  }
}

/** A `maxWidth` of -1 means that the application may use as much room as it needs. */
function createCustomContent(gantt: Gantt, rowObj: RowLayoutObject, maxWidth: number): CustomContent {
  const { data, height, depth, expanded, parent } = rowObj;
  const { rowAxis, rowData, taskData } = gantt.getOptions();
  const content = new CustomContent(gantt.getCtx());
  content.setClassName(getStyleClass('rowLabel'));
  content.setStyle(toStyle(data.labelStyle));
  // `itemData` is an array, possibly empty, as soon as the gantt has row or task data. `data`
  // needs row data and is null otherwise, and `parentKey` is null for rows without a parent.
  const context = {
    ...getRowContext(gantt, rowObj),
    itemData: rowData || taskData ? (data.tasks ?? []).map(({ _itemData }) => _itemData) : undefined,
    maxWidth,
    maxHeight: height,
    data: rowData ? data._itemData : null,
    depth,
    leaf: expanded === undefined,
    parentKey: parent?.id ?? null,
  };
  content.renderContent(rowAxis?.label?.renderer, context, new Rectangle());
  return content;
}
