/*
 * Draws a tree of nodes as nested rectangles and can let one isolated group take the whole space.
 * Layout finds the isolated node from the options, clears the old boxes and has a layout strategy
 * place nodes from the top node down. Render then draws from that same top node, so it depends on
 * the state that Layout left behind. A click on an isolate button comes back through `__isolate`,
 * which dispatches an event and leaves the picture as it is. Hover frames and outlines share one
 * effects layer above the nodes.
 */
import { compareValues } from '../../kernel/equality.ts';
import type { EventCallback } from '../../plx/component/contract.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { EventFactory } from '../../plx/input/eventFactory.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { Stroke } from '../../plx/scene/stroke.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { Agent } from '../../plx/util/agent.ts';
import { TreeViewEventManager, TreeViewKeyboardHandler } from '../hierarchyEventManager.ts';
import { TreeView } from '../hierarchyView.ts';
import { type LaidOutTree, SliceAndDiceLayout, SquarifiedLayout } from './layouts.ts';
import { TreemapDefaults } from './treemapDefaults.ts';
import { TreemapNode, type TreemapView } from './treemapNode.ts';
import type { TreemapNodeOptions, TreemapOptions } from './treemapOptions.ts';

const ISOLATE_DURATION = 0.3;

/** Shows the shares of a whole as nested rectangles. A group can be isolated, and then fills the treemap. */
export class Treemap extends TreeView<TreemapNode, TreemapNodeOptions, TreemapOptions> implements TreemapView {
  protected override readonly Defaults: TreemapDefaults;
  protected override EventManager: TreeViewEventManager;
  #isolatedNode: TreemapNode | undefined;
  /** True if the isolated node has changed since the last picture. */
  #isIsolationChanged = false;
  /**
   * Replaced by every Render, so nodes ask for it through getEffectsLayer() when they add
   * something.
   */
  #effectsLayer: Container;
  /**
   * One frame shared by all nodes, created at the first hover after a Render.
   */
  #hoverFrame: Rect | undefined;

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.Defaults = new TreemapDefaults(context);
    this.EventManager = new TreeViewEventManager(context, callback, this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new TreeViewKeyboardHandler(this.EventManager));
    this.#effectsLayer = new Container(context);
  }

  protected override CreateNode(options: TreemapNodeOptions): TreemapNode {
    return new TreemapNode(this, options);
  }

  getIsolatedNode(): TreemapNode | undefined {
    return this.#isolatedNode;
  }

  getEffectsLayer(): Container {
    return this.#effectsLayer;
  }

  protected override Layout(space: Rectangle): void {
    const { isolatedNode: id, layout, groupGaps, sorting } = this.Options;
    const previousId = this.#isolatedNode?.getId();
    // Tests for undefined and null instead of truthiness, so 0 and an empty string stay usable as
    // ids.
    const hasId = id !== undefined && id !== null;
    // An id that matches no node gives undefined, and the whole tree is shown.
    this.#isolatedNode = hasId ? this.getNodes().find((node) => compareValues(node.getId(), id)) : undefined;
    // Compares ids, not node objects, so a new object for the same id does not count as a change.
    this.#isIsolationChanged = !compareValues(previousId, this.#isolatedNode?.getId());
    const topNode = this.#isolatedNode ?? this.getRootNode();
    // A node that gets no new box this time would otherwise keep its old layout, and render()
    // would still draw it.
    for (const node of this.getNodes()) node.clearLayout();
    if (!topNode) return;
    const tree: LaidOutTree = {
      groupGaps,
      isSorted: sorting === 'on',
      isRightToLeft: Agent.isRightToLeft(this.getCtx()),
      maxDepth: this.__getMaxDepth(),
    };
    // Any layout value other than the two slice-and-dice ones, undefined included, ends up
    // squarified.
    const strategy =
      layout === 'sliceAndDiceHorizontal' || layout === 'sliceAndDiceVertical'
        ? new SliceAndDiceLayout<TreemapNode>(tree, layout === 'sliceAndDiceHorizontal')
        : new SquarifiedLayout<TreemapNode>(tree);
    // The last argument tells the strategy that the top node is an isolated one, which Render
    // draws itself, unlike a root with children.
    strategy.layout(topNode, space, this.#isolatedNode !== undefined);
  }

  protected override Render(container: Container): void {
    const topNode = this.#isolatedNode ?? this.getRootNode();
    this.#effectsLayer = new Container(this.getCtx());
    this.#hoverFrame = undefined;
    // A root with children has no rectangle of its own. A root without children, or an isolated
    // node, is drawn itself.
    if (topNode?.hasChildren() && !this.#isolatedNode)
      for (const node of topNode.getChildNodes()) node.render(container);
    else topNode?.render(container);
    // Added last so that outlines and frames lie above all nodes.
    container.addChild(this.#effectsLayer);
  }

  protected override GetDropSite(node: TreemapNode): Rect {
    return node.getDropSite();
  }

  override getAnimationDuration(): number {
    return this.#isIsolationChanged ? ISOLATE_DURATION : super.getAnimationDuration();
  }

  /** Isolating a node is always animated the same way, regardless of the option `animationOnDataChange`. */
  protected override getDataChangeAnimation(): string | undefined {
    return this.#isIsolationChanged ? 'auto' : super.getDataChangeAnimation();
  }

  protected override getDefaultFocus(drawn: readonly TreemapNode[]): TreemapNode | undefined {
    const [first] = drawn;
    // Keeps the nodes at the depth of the first drawn one: with depths 1, 2, 2, 1 the two at depth
    // 1 remain.
    return this.getDefaultNavigable(drawn.filter((node) => node.getDepth() === first?.getDepth()));
  }

  getDefaultNavigable(nodes: readonly TreemapNode[]): TreemapNode | undefined {
    return this.EventManager.getKeyboardHandler()?.getDefaultNavigable(nodes);
  }

  /**
   * Reports that the user wants to isolate a group, or show everything again. The display only changes when the option
   * `isolatedNode` does.
   */
  __isolate(node: TreemapNode): void {
    // Pressing the button of the node that is already isolated reports undefined, which means
    // showing everything again.
    const id = node === this.#isolatedNode ? undefined : node.getId();
    // Both calls come before the event, because a listener can change the option while the event
    // is dispatched.
    this.__setNavigableIdToFocus(node.getId());
    this.EventManager.endRollover();
    this.dispatchEvent(EventFactory.newTreemapIsolateEvent(id));
  }

  __showHoverEffect({ x, y, w, h }: Rectangle, stroke: Stroke): void {
    this.#hoverFrame ??= new Rect(this.getCtx());
    this.#hoverFrame.setFill();
    // The frame lies above the nodes and must not catch the pointer events meant for them.
    this.#hoverFrame.setMouseEnabled(false);
    this.#hoverFrame.setRect(new Rectangle(x, y, w, h)).setStroke(stroke);
    this.#effectsLayer.addChild(this.#hoverFrame);
  }

  __hideHoverEffect(): void {
    // The frame object is kept, so the next hover can place it again.
    this.#hoverFrame?.removeFromParent();
  }
}
