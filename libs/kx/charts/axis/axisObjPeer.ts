/*
 * Connects one text of an axis, either its title or a label, to the toolkit's handling of
 * tooltips, drilling, dragging and keyboard focus. The constructor registers the object with its
 * axis, and keyboard navigation later looks for the next object among those that the axis returns.
 * The ID, the datatip and the drillable state come from the label's group, so a text without a
 * group has no ID and can't be drilled into.
 */
import type { Id, Peer } from '../../plx/component/contract.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import { KeyboardFocusEffect } from '../../plx/input/keyboard/keyboardFocusEffect.ts';
import { KeyboardHandler } from '../../plx/input/keyboard/keyboardHandler.ts';
import { ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import { SimpleObjPeer } from '../../plx/input/simpleObjPeer.ts';
import { Displayable } from '../../plx/scene/displayable.ts';
import type { TextNode } from '../../plx/text/textNode.ts';
import type { Axis } from './axis.ts';
import type { LabelledGroup } from './tickLabels.ts';

export interface AxisPartParams {
  readonly type: 'title' | 'tickLabel';
  /** The displayed text, which may be truncated. */
  readonly id: string;
  readonly index?: number;
  readonly level?: number;
}

/** The title or a label of an axis. Group labels can be drilled into, dragged and focused with the keyboard. */
export class AxisObjPeer extends SimpleObjPeer<AxisPartParams> implements Peer {
  readonly #axis: Axis;
  readonly #label: TextNode;
  readonly #group: LabelledGroup | undefined;
  #focusEffect: KeyboardFocusEffect | undefined;

  constructor(axis: Axis, label: TextNode, group: LabelledGroup | undefined, params: AxisPartParams) {
    super(label.getUntruncatedTextString(), group?.datatip, undefined, params);
    this.#axis = axis;
    this.#label = label;
    this.#group = group;
    // isDrillable() reads the group, so the field has to be assigned before this line.
    if (this.isDrillable()) label.setCursor('pointer');
    axis.__registerObject(this);
  }

  getLabel(): TextNode {
    return this.#label;
  }

  getId(): Id {
    return this.#group?.id;
  }

  getGroup(): Id {
    return this.#group?.id;
  }

  getLabelledGroup(): LabelledGroup | undefined {
    return this.#group;
  }

  isDrillable(): boolean {
    return this.#group?.isDrillable === true;
  }

  getDisplayable(): TextNode {
    return this.#label;
  }

  getDisplayables(): readonly Displayable[] {
    return [this.#label];
  }

  getTargetElem(): Element {
    return this.#label.getElem();
  }

  /**
   * Prefers the group's datatip, then the untruncated text, then the displayed text. With neither
   * a datatip nor a drillable state to announce, the result is undefined.
   */
  getAriaLabel(): string | undefined {
    const { stateDrillable } = this.#axis.getOptions().translations ?? {};
    const states = this.isDrillable() && stateDrillable ? [stateDrillable] : [];
    const datatip = this.#group?.datatip;
    if (datatip !== undefined) return Displayable.generateAriaLabel(datatip, states);
    const text = this.#label.getUntruncatedTextString() ?? this.#label.getTextString();
    return states.length > 0 ? Displayable.generateAriaLabel(text, states) : undefined;
  }

  getKeyboardBoundingBox(space?: Displayable): Rectangle {
    return this.#label.getDimensions(space ?? this.#axis.getCtx().getStage());
  }

  /**
   * A click makes this object itself the next one. Other events choose among the axis's keyboard
   * objects, with the stage as the common coordinate space.
   */
  getNextNavigable(event: BaseEvent): Peer | undefined {
    if (event.type === ToolkitMouseEvent.CLICK) return this;
    const space = this.#axis.getCtx().getStage();
    return KeyboardHandler.getNextNavigable<Peer>(this, event, this.#axis.__getKeyboardObjects(), { space });
  }

  showKeyboardFocusEffect(): void {
    // Without this, a second call would overwrite the field, and the earlier effect could no
    // longer be hidden.
    this.hideKeyboardFocusEffect();
    const { x, y, w, h } = this.#label.getDimensions();
    // Leaves one pixel on each side: a label of 40 by 12 at (5, 0) gets a frame of 42 by 14 at (4,
    // -1). The label's matrix goes with it, because a vertical title is rotated by its matrix.
    const bounds = new Rectangle(x - 1, y - 1, w + 2, h + 2);
    const matrix = this.#label.getMatrix();
    this.#focusEffect = new KeyboardFocusEffect(this.#axis.getCtx(), this.#axis, bounds, { matrix, isOnTop: true });
    this.#focusEffect.show();
  }

  hideKeyboardFocusEffect(): void {
    this.#focusEffect?.hide();
    this.#focusEffect = undefined;
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#focusEffect !== undefined;
  }

  isDragAvailable(): boolean {
    return true;
  }

  getDragFeedback(): Displayable {
    return this.#label;
  }
}
