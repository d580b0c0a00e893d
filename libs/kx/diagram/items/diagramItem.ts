/*
 * Holds what nodes and links have in common: their interaction states, their texts for tooltips
 * and screen readers, and the choice between custom and default drawing. Changes of selection,
 * hover and focus go through one private method, which takes the state before and after and hands
 * both to a renderer of the application, or else calls showState. Subclasses supply the data
 * context, bounds, renderers and default effects. Dimming is separate from these states and
 * doesn't involve the renderers.
 */
import { getActionableElementsInNode } from '../../kernel/dom/keyboardFocus.ts';
import type { Id, Peer } from '../../plx/component/contract.ts';
import type { Matrix } from '../../plx/geom/matrix.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import type { TooltipContent } from '../../plx/overlay/htmlTooltipManager.ts';
import { Container } from '../../plx/scene/container.ts';
import { Displayable, type ShortDesc } from '../../plx/scene/displayable.ts';
import { SelectionEffectUtils } from '../../plx/shapes/selectionEffectUtils.ts';
import type { TextNode } from '../../plx/text/textNode.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { DiagramOptions } from '../diagramOptions.ts';
import type { LayoutItem, LayoutPoint } from '../layout/layoutItem.ts';
import { CustomContent } from './customContent.ts';
import { type DataContext, type ItemRenderer, type ItemRenderers, type ItemState, NO_STATE } from './itemState.ts';
import type { ItemLabel } from './labels.ts';
import type { DiagramView } from './view.ts';

interface ItemData {
  readonly id?: Id;
  readonly label?: string;
  readonly shortDesc?: ShortDesc;
  readonly categories?: readonly string[];
  /**
   * Only 'off' has an effect here. Otherwise the view decides whether the item can be selected.
   */
  readonly selectable?: 'auto' | 'off';
}

/** Base class of nodes and links, which can be hovered, selected, highlighted and focused. */
export abstract class DiagramItem<Data extends ItemData = ItemData> extends Container implements Peer {
  protected readonly content: CustomContent;
  /**
   * Stays undefined until a subclass sets it, so the methods below must cope with an item that has
   * no label.
   */
  protected label: ItemLabel | undefined;
  #isSelected = false;
  #isHovered = false;
  #isFocused = false;
  /**
   * Starts as true, so that highlighting an item that was never dimmed changes nothing.
   */
  #isHighlighted = true;
  #hasActiveControls = false;

  constructor(
    protected readonly view: DiagramView,
    protected data: Data,
    kind: 'node' | 'link',
  ) {
    super(view.getCtx(), 'g', data.id);
    this.content = new CustomContent(this, view, kind);
    // This runs before the fields of a subclass are initialized, so an override of isSelectable
    // must not depend on them.
    if (this.isSelectable()) this.setCursor(SelectionEffectUtils.getSelectingCursor());
  }

  abstract getDataContext(): DataContext;
  /** Returns the bounds of the item with its label, in the item's own coordinates. */
  abstract getItemBounds(): Rectangle | undefined;
  protected abstract getRenderers(): ItemRenderers | undefined;
  /**
   * Entries may be undefined, for states that don't apply. getAriaLabel leaves them out.
   */
  protected abstract getAriaStates(): readonly (string | undefined)[];
  /** Shows the diagram's default effects for a state. */
  protected abstract showState(state: ItemState): void;
  /**
   * Receives both states, so that a renderer can tell what has changed.
   */
  protected abstract drawContent(renderer: ItemRenderer, state: ItemState, previousState: ItemState): void;

  getData(): Data {
    return this.data;
  }

  getCategories(): readonly string[] {
    return this.data.categories ?? [];
  }

  isHidden(): boolean {
    const hidden = this.view.getOptions().hiddenCategories ?? [];
    // One shared category is enough: an item with a and b is hidden if only b is listed.
    return hidden.length > 0 && this.getCategories().some((category) => hidden.includes(category));
  }

  isSelectable(): boolean {
    return this.data.selectable !== 'off' && this.view.isSelectionSupported();
  }

  isSelected(): boolean {
    return this.#isSelected;
  }

  setSelected(isSelected: boolean): void {
    // Unlike hovering and focus, this doesn't stop if the value is the same, so the item is shown
    // again even then.
    this.#change('selectionRenderer', () => {
      this.#isSelected = isSelected;
    });
    // Has to follow the change, since getSelectionText reads the new value.
    this.updateAriaLabel();
  }

  showHoverEffect(): void {
    this.#setHovered(true);
  }

  hideHoverEffect(): void {
    this.#setHovered(false);
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#isFocused;
  }

  showKeyboardFocusEffect(): void {
    this.#setFocused(true);
  }

  hideKeyboardFocusEffect(): void {
    this.#setFocused(false);
  }

  /**
   * Whether the user has moved the focus into the controls inside the item. Keys then don't move the focus to other
   * items.
   */
  hasActiveInnerElements(): boolean {
    return this.#hasActiveControls;
  }

  setActiveInnerElements(isActive: boolean): void {
    // Only stores the flag and draws nothing. Renderers see it as inActionableMode the next time
    // they are called.
    this.#hasActiveControls = isActive;
  }

  getState(): ItemState {
    return {
      hovered: this.#isHovered,
      selected: this.#isSelected,
      focused: this.#isFocused,
      inActionableMode: this.#hasActiveControls,
    };
  }

  /** Lets renderers of the application add the default effects to their own. */
  showDefaultState(state: ItemState): void {
    // Calls showState directly instead of going through the renderers, so a renderer can use it
    // without being called again.
    this.showState(state);
  }

  isHighlighted(): boolean {
    return this.#isHighlighted;
  }

  highlightItem(isHighlighted: boolean, alpha: number): void {
    // The opacity isn't compared, so an item that is already dimmed keeps its old one. To apply
    // another value, highlight the item first.
    if (isHighlighted === this.#isHighlighted) return;
    this.#isHighlighted = isHighlighted;
    this.showDimmed(isHighlighted ? 1 : alpha);
  }

  placeLabel(record: LayoutItem, origin: LayoutPoint): void {
    this.label?.place(record, origin);
  }

  getLabelNode(): TextNode | undefined {
    return this.label?.node;
  }

  getLabelMatrix(): Matrix | undefined {
    return this.label?.node?.getMatrix();
  }

  getView(): DiagramView {
    return this.view;
  }

  getLabelBounds(): Rectangle | undefined {
    return this.label?.bounds;
  }

  /** Returns the context for renderers and drag listeners of the application. */
  getRendererContext(): Readonly<Record<string, unknown>> {
    const component = this.view.getOptions()._widgetConstructor;
    return this.getCtx().fixRendererContext({ ...this.getDataContext(), component });
  }

  getDisplayables(): readonly Displayable[] {
    return [this];
  }

  getTargetElem(): Element {
    return this.getElem();
  }

  getKeyboardBoundingBox(space: Displayable = this.getCtx().getStage()): Rectangle {
    // An item without bounds yields a default rectangle, converted like any other, so callers
    // needn't handle undefined.
    return this.ConvertCoordSpaceRect(this.getItemBounds() ?? new Rectangle(), space);
  }

  getNextNavigable(event: BaseEvent): Peer | undefined {
    // Returning undefined while the inner controls are active leaves the arrow keys and the like
    // to them.
    return this.#hasActiveControls ? undefined : this.view.getNextNavigable(this, event);
  }

  getShortDesc(): string | undefined {
    return Displayable.resolveShortDesc(this.data.shortDesc, () => this.#describe()) ?? this.data.label;
  }

  getDatatip(): TooltipContent | undefined {
    const { tooltip } = this.view.getOptions();
    const context = { ...this.getDataContext(), color: this.getDatatipColor() };
    // A tooltip renderer takes precedence over the item's own description.
    if (tooltip?.renderer) return this.getCtx().getTooltipManager().getCustomTooltip(tooltip.renderer, context);
    // The last resort is the text of the drawn label, whereas getShortDesc falls back to the label
    // in the data. Without either, there is no tooltip text.
    return Displayable.resolveShortDesc(this.data.shortDesc, () => this.#describe()) ?? this.getFullTextOfCutLabel();
  }

  getDatatipColor(): string | undefined {
    return undefined;
  }

  getAriaLabel(): string {
    const states = [
      ...this.getAriaStates(),
      this.hasControls() ? this.getStrings().accessibleContainsControls : undefined,
    ];
    return Displayable.generateAriaLabel(
      this.getShortDesc(),
      states.filter((state) => state !== undefined),
    );
  }

  /** Whether the application has drawn any controls inside the item. */
  protected hasControls(): boolean {
    // Looks only at custom content. Anything the diagram draws itself doesn't count.
    return this.content.getElements().some((element) => getActionableElementsInNode(element).length > 0);
  }

  protected getStrings(): NonNullable<DiagramOptions['translations']> {
    return this.view.getOptions().translations ?? {};
  }

  /** On devices with a mouse, the event manager sets the label when the item receives the keyboard focus. */
  protected updateAriaLabel(): void {
    if (!Agent.deferAriaCreation()) this.setAriaProperty('label', this.getAriaLabel());
  }

  protected getSelectionText(): string | undefined {
    const { stateSelected, stateUnselected } = this.getStrings();
    // Without this, an item that can't be selected would be announced as unselected.
    if (!this.isSelectable()) return undefined;
    return this.#isSelected ? stateSelected : stateUnselected;
  }

  protected showDimmed(alpha: number): void {
    this.setAlpha(alpha);
  }

  protected getFullTextOfCutLabel(): string | undefined {
    return this.label?.node?.getUntruncatedTextString();
  }

  /** Lets the application draw the item from scratch. */
  protected drawCustomContent(renderer: ItemRenderer): void {
    // Passes NO_STATE instead of the real previous state, since a new drawing shows none of the
    // current effects yet. The flag for active controls is the exception: it is the same in both
    // states, so it doesn't look like a change.
    this.drawContent(renderer, this.getState(), { ...NO_STATE, inActionableMode: this.#hasActiveControls });
  }

  #describe(): object {
    // Functions that create descriptions get just these four values, not the whole data context.
    const { id, label, data, itemData } = this.getDataContext();
    return { id, label, data, itemData };
  }

  #setHovered(isHovered: boolean): void {
    // Repeated calls with the same value end here, so the application's renderer isn't called for
    // nothing.
    if (isHovered === this.#isHovered) return;
    this.#change('hoverRenderer', () => {
      this.#isHovered = isHovered;
    });
  }

  #setFocused(isFocused: boolean): void {
    if (isFocused === this.#isFocused) return;
    this.#change('focusRenderer', () => {
      this.#isFocused = isFocused;
    });
  }

  /**
   * Changes a state of the item and shows it: with the application's renderer for this state or, if there is none, with
   * the default effects.
   */
  #change(kind: keyof ItemRenderers, change: () => void): void {
    // Must be read before the change. getState creates a new object each time, so this copy keeps
    // the old values.
    const previousState = this.getState();
    change();
    const renderers = this.getRenderers();
    // A renderer for a single state counts only if the general one is set too. With a
    // hoverRenderer alone, hovering shows the default effects.
    const renderer = renderers?.renderer && renderers[kind];
    if (renderer) this.drawContent(renderer, this.getState(), previousState);
    else this.showState(this.getState());
  }
}
