import { BlackBoxAnimationHandler } from '../plx/anim/blackBoxAnimationHandler.ts';
import { DataAnimationHandler } from '../plx/anim/dataAnimationHandler.ts';
import type { Playable } from '../plx/anim/playable.ts';
import { BaseComponent } from '../plx/component/baseComponent.ts';
import type { ComponentEvent, Id, Peer } from '../plx/component/contract.ts';
import { Rectangle } from '../plx/geom/rectangle.ts';
import { CategoryRolloverHandler } from '../plx/input/categoryRolloverHandler.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import { ToolkitKeyboardEvent } from '../plx/input/keyboardEvent.ts';
import type { EventCallback } from '../plx/input/peerManager.ts';
import { Container } from '../plx/scene/container.ts';
import type { Context } from '../plx/scene/context.ts';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import { ThemeColors } from '../plx/style/themeColors.ts';
import { Agent } from '../plx/util/agent.ts';
import { compareSizes } from './model/groups.ts';
import { NBoxModel } from './model/nboxModel.ts';
import { NBoxAutomation } from './nboxAutomation.ts';
import { NBoxDefaults } from './nboxDefaults.ts';
import { NBoxEventManager, NBoxKeyboardHandler } from './nboxEventManager.ts';
import type { NBoxLayoutValues, NBoxOptions, NBoxStyles } from './nboxOptions.ts';
import { type NBoxPicture, NBoxRenderer } from './nboxRenderer.ts';
import { NBoxCategoryNode } from './parts/categoryNode.ts';
import { NBoxDrawer } from './parts/drawer.ts';
import { NBoxCell } from './parts/nboxCell.ts';
import { NBoxNode } from './parts/nboxNode.ts';
import { NBoxOverflowButton } from './parts/overflowButton.ts';
import type { NBoxView } from './parts/view.ts';

const { LEFT_ARROW, RIGHT_ARROW, UP_ARROW, DOWN_ARROW, OPEN_BRACKET, CLOSE_BRACKET } = ToolkitKeyboardEvent;

/** Places people, or anything else, in a grid by two of their qualities. */
export class NBox extends BaseComponent<NBoxOptions> implements NBoxView {
  protected override readonly Defaults: NBoxDefaults;
  protected override EventManager: NBoxEventManager;
  model = new NBoxModel({});
  readonly #themeColors = new ThemeColors(this.getCtx().getContainer());
  #picture: NBoxPicture | undefined;
  /** By its id, what the user was at. */
  #wantedFocus: Id;

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.setId(`nbox1000${Math.floor(Math.random() * 1e9)}`);
    this.Defaults = new NBoxDefaults(context);
    this.EventManager = new NBoxEventManager(context, (event) => this.processEvent(event), this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new NBoxKeyboardHandler(this.EventManager));
  }

  override getEventManager(): NBoxEventManager {
    return this.EventManager;
  }

  getLayout(): NBoxLayoutValues {
    const { __layout: layout } = this.Options;
    if (!layout) throw new Error('The layout values are missing');
    return layout;
  }

  getStyles(): NBoxStyles {
    return this.Options.styleDefaults ?? {};
  }

  resolveColor(color: string): string {
    return this.#themeColors.resolve(color);
  }

  getPicture(): NBoxPicture | undefined {
    return this.#picture;
  }

  override render(options?: NBoxOptions, width = this.Width, height = this.Height): void {
    this.StopAnimation();
    const old = this.#picture;
    const isNew = options !== undefined || !old;
    this.SetOptions(options);
    [this.Width, this.Height] = [width, height];
    this.EventManager.hideTooltip();
    this.#themeColors.clear();
    this.model = new NBoxModel(this.Options);
    if (this.model.hasWrongMaximum) this.#clearMaximum();
    this.setSelectionMode(this.Options.selectionMode);
    const container = new Container(this.getCtx());
    this.addChild(container);
    const next = this.#draw(container);
    this.#picture = next;
    this.select(this.Options.selection ?? []);
    this.#setFocus(next);
    const animation = isNew ? this.#animate(old, next) : undefined;
    this.FinishRender(animation?.playable, () => {
      for (const gone of [old?.container, animation?.deleteContainer]) {
        gone?.removeFromParent();
        gone?.destroy();
      }
    });
  }

  #draw(container: Container): NBoxPicture {
    const bounds = new Rectangle(0, 0, this.Width, this.Height);
    if (this.model.hasData) return new NBoxRenderer(this, container).render(bounds);
    const text = this.Options.translations?.labelNoData ?? '';
    BaseComponent.renderEmptyText(container, text, bounds, this.EventManager, this.Options._statusMessageStyle);
    return { container, cells: [], nodes: new Map(), bubbles: [], overflows: new Map(), drawer: undefined };
  }

  #clearMaximum(): void {
    for (const name of ['maximizedRow', 'maximizedColumn'] as const) {
      this.Options[name] = null;
      this.dispatchEvent(EventFactory.newOptionChangeEvent(name, null));
    }
  }

  /** Bubbles whose members are all selected are so themselves. */
  override select(selection: readonly Id[]): void {
    const chosen = new Set(selection);
    for (const { group } of this.#picture?.bubbles ?? []) {
      const ids = this.model.getMembers(group).map(({ id }) => id);
      const isOpen = this.#picture?.drawer?.group.id === group.id;
      if (isOpen || !ids.every((id) => chosen.has(id))) continue;
      for (const id of ids) chosen.delete(id);
      chosen.add(group.id);
    }
    this.getSelectionHandler()?.processInitialSelections([...chosen], this.getNodeDisplayables());
  }

  override highlight(categories: readonly string[]): void {
    const alpha = this.getStyles().nodeDefaults?.alphaFade;
    CategoryRolloverHandler.highlight(
      categories,
      this.getNodeDisplayables(),
      this.Options.highlightMatch === 'any',
      alpha,
    );
  }

  getNodeDisplayables(): readonly (NBoxNode | NBoxCategoryNode)[] {
    return [...(this.#picture?.nodes.values() ?? []), ...(this.#picture?.bubbles ?? [])];
  }

  /** The application hears of nodes, never of bubbles. */
  processEvent(event: ComponentEvent): void {
    if (event.type !== 'selection' || !event.selection) {
      this.dispatchEvent(event);
      return;
    }
    const selection = this.model.toNodeIds(event.selection);
    this.Options.selection = selection;
    this.dispatchEvent(EventFactory.newSelectionEvent(selection));
  }

  /** What a drag that starts at a part takes along. */
  __getDragTransferable(part: Peer): readonly Id[] {
    if (!part.isSelected?.()) this.EventManager.ProcessSelectionEventHelper(part, false);
    return this.model.toNodeIds(this.getSelectionHandler()?.getSelectedIds() ?? []);
  }

  changeOptions(changes: Readonly<Record<string, unknown>>, focus?: Id): void {
    this.#wantedFocus = focus;
    for (const [key, value] of Object.entries(changes)) {
      Object.assign(this.Options, { [key]: value });
      this.dispatchEvent(EventFactory.newOptionChangeEvent(key, value));
    }
    this.dispatchEvent(EventFactory.newRenderEvent());
  }

  /** Whether something lies over the grid, or has taken its room. */
  isCovered(): boolean {
    const { drawer, cells = [] } = this.#picture ?? {};
    return drawer !== undefined || cells.some((cell) => cell.isMaximized);
  }

  closeTop(): void {
    const { drawer, cells = [] } = this.#picture ?? {};
    if (drawer) drawer.closeDrawer();
    else cells.find((cell) => cell.isMaximized)?.handleDoubleClick();
  }

  #setFocus({ cells, bubbles, drawer }: NBoxPicture): void {
    const before = this.EventManager.getFocus();
    const wanted = this.#wantedFocus;
    this.#wantedFocus = undefined;
    const again = before instanceof NBoxCell ? cells[before.index] : undefined;
    const nodes = this.getNodeDisplayables();
    const id = wanted ?? before?.getId?.();
    const known = id === undefined ? undefined : nodes.find((node) => node.getId() === id);
    const overflow = before instanceof NBoxOverflowButton ? cells[before.getParentCell().index] : undefined;
    const largest = this.model.isWithinCell ? undefined : bubbles[0];
    const first = cells[this.model.columns.length * (this.model.rows.length - 1)];
    this.EventManager.setFocus(drawer ?? known ?? again ?? overflow ?? largest ?? first);
  }

  getNeighbour(from: Peer, keyCode: number): Peer | undefined {
    const picture = this.#picture;
    if (!picture) return undefined;
    if (keyCode === OPEN_BRACKET || keyCode === CLOSE_BRACKET)
      return this.#changeLevel(picture, from, keyCode === OPEN_BRACKET);
    if (from instanceof NBoxCell) return this.#getNextCell(picture, from, keyCode);
    if (from instanceof NBoxDrawer) return undefined;
    const isForward =
      keyCode === DOWN_ARROW || keyCode === (Agent.isRightToLeft(this.getCtx()) ? LEFT_ARROW : RIGHT_ARROW);
    const chain = this.#getChain(picture, from);
    const next = chain[chain.indexOf(from) + (isForward ? 1 : -1)];
    return next;
  }

  /** What lies together with a part, in the order in which it is read. */
  #getChain(picture: NBoxPicture, from: Peer): readonly Peer[] {
    if (from instanceof NBoxCategoryNode) {
      const own = picture.bubbles.filter(({ group }) => group.cell === from.group.cell);
      return own.toSorted((one, other) => compareSizes(one.group, other.group));
    }
    if (picture.drawer) return [...picture.nodes.values()];
    const cell = this.#cellOf(from);
    return cell === undefined ? [] : this.#getContent(picture, cell);
  }

  #cellOf(part: Peer): number | undefined {
    if (part instanceof NBoxOverflowButton) return part.getParentCell().index;
    if (part instanceof NBoxCategoryNode) return part.group.cell;
    return part instanceof NBoxNode ? this.model.cellOf(part.getData()) : undefined;
  }

  #getContent({ nodes, bubbles, overflows }: NBoxPicture, cell: number): readonly Peer[] {
    const own = [...nodes.values()].filter((node) => this.#cellOf(node) === cell);
    const groups = bubbles.filter(({ group }) => group.cell === cell);
    const overflow = overflows.get(cell);
    return [...own, ...groups, ...(overflow ? [overflow] : [])];
  }

  #changeLevel(picture: NBoxPicture, from: Peer, isDown: boolean): Peer | undefined {
    if (isDown) {
      if (from instanceof NBoxDrawer) return picture.nodes.values().next().value;
      return from instanceof NBoxCell ? this.#getContent(picture, from.index)[0] : undefined;
    }
    if (from instanceof NBoxDrawer) return picture.cells.find((cell) => cell.isMaximized);
    if (picture.drawer) return picture.drawer;
    const cell = this.#cellOf(from);
    return cell === undefined ? undefined : picture.cells[cell];
  }

  /** From the last one the way leads back to the first. */
  #getNextCell({ cells }: NBoxPicture, { index }: NBoxCell, keyCode: number): NBoxCell | undefined {
    const [rows, columns] = [this.model.rows.length, this.model.columns.length];
    const turn = Agent.isRightToLeft(this.getCtx()) ? -1 : 1;
    const across = keyCode === RIGHT_ARROW ? turn : keyCode === LEFT_ARROW ? -turn : 0;
    const up = keyCode === UP_ARROW ? 1 : keyCode === DOWN_ARROW ? -1 : 0;
    const row = (this.model.getRowOf(index) + up + rows) % rows;
    const column = (this.model.getColumnOf(index) + across + columns) % columns;
    return cells[row * columns + column];
  }

  #animate(
    old: NBoxPicture | undefined,
    next: NBoxPicture,
  ): { readonly playable: Playable; readonly deleteContainer?: Container } | undefined {
    const context = this.getCtx();
    const { animationOnDisplay, animationOnDataChange, animationDuration, styleDefaults } = this.Options;
    const time = CSSStyle.getTimeMilliseconds(styleDefaults?.animationDuration ?? animationDuration) ?? 0;
    const duration = time / 1000;
    const bounds = new Rectangle(0, 0, this.Width, this.Height);
    if (!old) {
      const type = animationOnDisplay === 'auto' ? BlackBoxAnimationHandler.ALPHA_FADE : animationOnDisplay;
      const playable = BlackBoxAnimationHandler.getInAnimation(context, type, next.container, bounds, duration);
      return playable && { playable };
    }
    if (animationOnDataChange !== 'auto') {
      const type = animationOnDataChange;
      const playable = BlackBoxAnimationHandler.getCombinedAnimation(
        context,
        type,
        old.container,
        next.container,
        bounds,
        duration,
      );
      return playable && { playable };
    }
    const deleteContainer = new Container(context);
    this.addChild(deleteContainer);
    const handler = new DataAnimationHandler(context, deleteContainer, duration);
    if (old.cells.length === next.cells.length) {
      for (const [index, cell] of next.cells.entries()) {
        const before = old.cells[index];
        if (before) cell.animateUpdate(handler, before);
      }
    }
    handler.constructAnimation([...old.nodes.values()], [...next.nodes.values()]);
    if (!old.drawer && !next.drawer) handler.constructAnimation(old.bubbles, next.bubbles);
    if (next.drawer && !old.drawer) next.drawer.animateInsert(handler);
    if (old.drawer && !next.drawer) old.drawer.animateDelete(handler);
    old.container.removeFromParent();
    return { playable: handler.getAnimation(true), deleteContainer };
  }

  override getAutomation(): NBoxAutomation {
    return new NBoxAutomation(this);
  }
}
