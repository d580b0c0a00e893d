import { compareValues } from '../kernel/equality.ts';
import { BlackBoxAnimationHandler } from '../plx/anim/blackBoxAnimationHandler.ts';
import type { Playable } from '../plx/anim/playable.ts';
import { BaseComponent } from '../plx/component/baseComponent.ts';
import type { ComponentEvent, EventCallback, Id, Peer } from '../plx/component/contract.ts';
import { Rectangle } from '../plx/geom/rectangle.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import { CategoryRolloverHandler } from '../plx/input/pointer/categoryRolloverHandler.ts';
import { Container } from '../plx/scene/container.ts';
import type { Context } from '../plx/scene/context.ts';
import { SolidFill } from '../plx/scene/solidFill.ts';
import { Stroke } from '../plx/scene/stroke.ts';
import type { Shape } from '../plx/shapes/shape.ts';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import { ThemeColors } from '../plx/style/themeColors.ts';
import { Agent } from '../plx/util/agent.ts';
import type { Breadcrumbs } from './breadcrumbs/breadcrumbs.ts';
import { TreeBreadcrumbsRenderer } from './breadcrumbs/treeBreadcrumbsRenderer.ts';
import type { TreeViewEventManager } from './hierarchyEventManager.ts';
import { TreeViewLegendUtils } from './hierarchyLegend.ts';
import { idOfOptions, TreeViewDataUtils } from './treeData.ts';
import { TreeDrillAnimationHandler } from './treeDrillAnimationHandler.ts';
import type { TreeNode } from './treeNode.ts';
import type { TreeNodeOptions, TreeViewOptions } from './treeOptions.ts';

/** Root that joins several trees into one. */
interface ArtificialRoot {
  readonly id: Id;
  readonly value?: number;
  readonly bArtificialRoot: true;
}

interface Picture<Node> {
  readonly container: Container;
  readonly root: Node | undefined;
  readonly nodes: readonly Node[];
  readonly ancestors: readonly TreeNodeOptions[];
}

const DIMMED_ALPHA = 0.35;

/** Draws a tree of weighted nodes, or the part of it that the user has drilled into. */
export abstract class TreeView<
  Node extends TreeNode<Node, NodeOptions>,
  NodeOptions extends TreeNodeOptions & { readonly nodes?: readonly NodeOptions[] },
  Options extends TreeViewOptions<NodeOptions>,
> extends BaseComponent<Options> {
  protected abstract override EventManager: TreeViewEventManager;
  #picture: Picture<Node> | undefined;
  #root: Node | undefined;
  #ancestors: readonly (NodeOptions | ArtificialRoot)[] = [];
  #nodes: readonly Node[] = [];
  #maxDepth = 0;
  #breadcrumbs: Breadcrumbs | undefined;
  #idToFocus: Id;
  readonly #themeColors = new ThemeColors(this.getCtx().getContainer());
  #dropSite: Shape | undefined;

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    // The ID also identifies the artificial root that joins several trees.
    this.setId(`treeView1000${Math.floor(Math.random() * 1e9)}`);
  }

  protected abstract CreateNode(options: NodeOptions | ArtificialRoot): Node;
  protected abstract Layout(space: Rectangle): void;
  protected abstract Render(container: Container, space: Rectangle): void;
  protected abstract GetDropSite(node: Node): Shape | undefined;

  override getEventManager(): TreeViewEventManager {
    return this.EventManager;
  }

  getRootNode(): Node | undefined {
    return this.#root;
  }

  /** Returns all nodes of the displayed tree, each before its children. */
  getNodes(): readonly Node[] {
    return this.#nodes;
  }

  __getNodeCount(): number {
    return this.#nodes.length;
  }

  __getMaxDepth(): number {
    return this.#maxDepth;
  }

  resolveColor(color: string): string {
    return this.#themeColors.resolve(color);
  }

  /** Returns the duration of animations in seconds. */
  getAnimationDuration(): number {
    return (CSSStyle.getTimeMilliseconds(this.Options.animationDuration) ?? 0) / 1000;
  }

  override render(options?: Options, width = this.Width, height = this.Height): void {
    this.StopAnimation();
    const hadFocus = this.getCtx().getContainer().matches(':focus-within');
    const isFocusRingVisible = hadFocus && this.#isFocusRingVisible();
    const isNew = options !== undefined || !this.#picture;
    this.SetOptions(options);
    [this.Width, this.Height] = [width, height];
    this.getCtx().hideTooltips();
    this.#themeColors.clear();
    if (isNew) this.#buildTree();
    const old = this.#picture;
    const space = new Rectangle(0, 0, width, height);
    const container = new Container(this.getCtx());
    this.#picture = { container, root: this.#root, nodes: this.#nodes, ancestors: this.#ancestors };
    this.addChild(container);
    this.LayoutBreadcrumbs(space);
    if (this.#breadcrumbs) container.addChild(this.#breadcrumbs);
    this.#addLegend(container, space);
    if (this.#root && [this.#root, ...this.#root.getChildNodes()].some((node) => node.getSize() > 0)) {
      this.Layout(space);
      this.Render(container, space);
    } else this.#renderEmptyText(container, space);
    this.ProcessSelection(isNew);
    const animation = this.#animate(old, this.#picture, isNew);
    this.#setFocus();
    if (animation) {
      this.EventManager.removeListeners(this);
      for (const node of [...(old?.nodes ?? []), ...this.#nodes]) node.hideContent();
    }
    this.FinishRender(animation?.playable, () => {
      if (animation) this.EventManager.addListeners(this);
      for (const removed of [old?.container, animation?.deleteContainer]) {
        removed?.removeFromParent();
        removed?.destroy();
      }
      this.highlight(this.Options.highlightedCategories ?? []);
      if (hadFocus) this.EventManager.showFocus(isFocusRingVisible);
    });
  }

  /** Also returns true if a crumb has the keyboard focus. */
  #isFocusRingVisible(): boolean {
    const isCrumb = this.#breadcrumbs !== undefined && this.#breadcrumbs.getCurrentCrumbIndex() >= 0;
    return isCrumb || this.EventManager.getFocus()?.isShowingKeyboardFocusEffect?.() === true;
  }

  #buildTree(): void {
    const { nodes, rootNode, displayLevels = Number.MAX_VALUE, hiddenCategories = [] } = this.Options;
    const displayedNode =
      rootNode === undefined || rootNode === null ? undefined : TreeViewDataUtils.findRootAndAncestors(nodes, rootNode);
    this.#ancestors = displayedNode ? [...displayedNode.ancestors, ...this.#getArtificialAncestors(nodes)] : [];
    const hidden = new Set(hiddenCategories);
    const topNodes = this.#createNodes(displayedNode ? [displayedNode.root] : nodes, hidden, displayLevels);
    this.#root = nodes && displayLevels > 0 ? this.#joinTrees(topNodes) : undefined;
    this.#nodes = TreeViewDataUtils.getAllNodes(this.#root);
    this.#maxDepth = TreeViewDataUtils.calcMaxDepth(this.#root);
    this.setSelectionMode(this.Options.selectionMode === 'none' ? 'none' : (this.Options.selectionMode ?? 'multiple'));
  }

  /**
   * If there are several trees, the first breadcrumb represents all of them. A single tree has its own root for that.
   */
  #getArtificialAncestors(nodes: readonly NodeOptions[] = []): readonly ArtificialRoot[] {
    return nodes.length > 1 ? [{ id: this.getId(), bArtificialRoot: true }] : [];
  }

  #createNodes(
    nodes: readonly NodeOptions[] | undefined,
    hidden: ReadonlySet<string>,
    levels: number,
  ): readonly Node[] {
    if (!nodes || levels <= 0) return [];
    return nodes.flatMap((options) => {
      const node = this.CreateNode(options);
      if (node.getCategories().some((category) => hidden.has(category))) return [];
      node.setChildNodes(this.#createNodes(options.nodes, hidden, levels - 1));
      return [node];
    });
  }

  #joinTrees(topNodes: readonly Node[]): Node {
    const [firstNode] = topNodes;
    if (firstNode && topNodes.length === 1) return firstNode;
    const value = topNodes.reduce((sum, node) => sum + node.getSize(), 0);
    const root = this.CreateNode({ id: this.getId(), value, bArtificialRoot: true });
    root.setChildNodes(topNodes);
    return root;
  }

  /** Adds the breadcrumbs at the top of `space`, and removes their height from it. */
  protected LayoutBreadcrumbs(space: Rectangle): void {
    const old = this.#breadcrumbs;
    if (old) this.EventManager.removeComponentKeyboardHandler(old.getEventManager());
    old?.destroy();
    const isDrilled = this.#ancestors.length > 0;
    this.#breadcrumbs = isDrilled
      ? TreeBreadcrumbsRenderer.render(this, space, this.#ancestors, this.#root?.getLabel())
      : undefined;
    if (this.#breadcrumbs) this.EventManager.addComponentKeyboardHandlerAt(this.#breadcrumbs.getEventManager(), 0);
  }

  #addLegend(container: Container, space: Rectangle): void {
    const { sizeLabel, colorLabel } = this.Options;
    const line = TreeViewLegendUtils._renderLabels(this.getCtx(), this, container, space.w, sizeLabel, colorLabel);
    if (!line) return;
    const { w, h } = line.getDimensions();
    const start = Agent.isRightToLeft(this.getCtx()) ? space.w - w : 0;
    line.setTranslate(space.x + start, space.y + space.h - h);
    space.h = Math.max(0, space.h - h - 6);
  }

  #renderEmptyText(container: Container, space: Rectangle): void {
    const text = this.Options.translations?.labelNoData ?? '';
    BaseComponent.renderEmptyText(container, text, space, this.EventManager, this.Options._statusMessageStyle);
  }

  protected ProcessSelection(_isNew: boolean): void {
    const selected = this.getSelectionHandler()?.getSelectedIds() ?? [];
    this.select(_isNew ? (this.Options.selection ?? []) : selected);
  }

  override select(selection: readonly Id[]): void {
    this.getSelectionHandler()?.processInitialSelections(selection, this.#nodes);
  }

  override highlight(categories: readonly string[]): void {
    CategoryRolloverHandler.highlight(categories, this.#nodes, this.Options.highlightMatch === 'any');
  }

  /** Dims all nodes except this one and its descendants. Without a node, nothing is dimmed. */
  __highlightBelow(node: Peer | undefined): void {
    const highlightedNode = this.#nodes.find((each) => each === node);
    for (const each of this.#nodes) {
      const isHighlighted = !highlightedNode || each === highlightedNode || each.isDescendantOf(highlightedNode);
      each.highlight(!isHighlighted, isHighlighted ? 1 : DIMMED_ALPHA);
    }
  }

  #setFocus(): void {
    const idToFocus = this.#idToFocus ?? this.EventManager.getFocus()?.getId?.();
    this.#idToFocus = undefined;
    const drawnNodes = this.#nodes.filter((node) => node.isDrawn() && !node.isArtificialRoot());
    const focused =
      idToFocus === undefined ? undefined : drawnNodes.find((node) => compareValues(node.getId(), idToFocus));
    this.EventManager.setFocus(focused ?? this.getDefaultFocus(drawnNodes));
  }

  protected getDefaultFocus(drawn: readonly Node[]): Node | undefined {
    return drawn[0];
  }

  /** Focuses this node after the next render. */
  __setNavigableIdToFocus(id: Id): void {
    this.#idToFocus = id;
  }

  /**
   * Asks the application to display another node as the root, or all trees together if the reported ID is null. The
   * display changes when the application sets the option `rootNode`.
   */
  __drill(id: Id, isFromRoot: boolean): void {
    this.EventManager.hideTooltip();
    const [parent] = this.#ancestors;
    const target = isFromRoot ? parent && idOfOptions(parent) : id;
    if (target === undefined) return;
    if (isFromRoot) this.__setNavigableIdToFocus(id);
    if (this.Options.hoverBehavior === 'dim') this.EventManager.endRollover();
    const data = TreeViewDataUtils.findRootAndAncestors(this.Options.nodes, target)?.root;
    // No record represents all trees together.
    const reportedId = target === this.getId() ? null : target;
    this.dispatchEvent(EventFactory.newTreeDrillEvent(reportedId, data, this.Options._widgetConstructor));
  }

  readonly __processBreadcrumbsEvent = (event: ComponentEvent): void => {
    if (event.type !== 'breadcrumbsDrill') return;
    this.__setNavigableIdToFocus(this.#root?.getId());
    this.__drill(event.id, false);
  };

  /** Highlights where a dragged item would be dropped. */
  __showDropSiteFeedback(node: Node | undefined): Shape | undefined {
    this.#dropSite?.removeFromParent();
    this.#dropSite = node && this.GetDropSite(node);
    const {
      _dropSiteFillColor: fill,
      _dropSiteOpacity: alpha,
      _dropSiteBorderColor: border,
    } = this.Options.styleDefaults ?? {};
    if (!this.#dropSite) return undefined;
    this.#dropSite.setFill(new SolidFill(fill ?? 'transparent', alpha));
    this.#dropSite.setStroke(new Stroke(border));
    this.addChild(this.#dropSite);
    return this.#dropSite;
  }

  #animate(
    old: Picture<Node> | undefined,
    next: Picture<Node>,
    isNew: boolean,
  ): { playable: Playable; deleteContainer?: Container } | undefined {
    const [context, duration] = [this.getCtx(), this.getAnimationDuration()];
    const { animationOnDisplay } = this.Options;
    const bounds = new Rectangle(0, 0, this.Width, this.Height);
    if (!old) {
      const type = animationOnDisplay === 'auto' ? BlackBoxAnimationHandler.ALPHA_FADE : animationOnDisplay;
      const playable = BlackBoxAnimationHandler.getInAnimation(context, type, next.container, bounds, duration);
      return playable && { playable };
    }
    if (!isNew || this.isPressed()) return undefined;
    const type = this.getDataChangeAnimation();
    if (type !== 'auto') {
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
    const handler = new TreeDrillAnimationHandler(context, deleteContainer, duration);
    handler.animate(old.root, next.root, old.ancestors, next.ancestors);
    old.container.removeFromParent();
    return { playable: handler.getAnimation(true), deleteContainer };
  }

  protected getDataChangeAnimation(): string | undefined {
    return this.Options.animationOnDataChange;
  }
}
