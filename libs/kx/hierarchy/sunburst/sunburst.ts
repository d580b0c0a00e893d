/*
 * Shows a tree as concentric rings and lets the user turn it by dragging a surrounding ring or
 * with the keyboard. Layout derives the center, the radius and the start angle from the available
 * space and gives the nodes their sectors; Render then puts the nodes into fresh layers whose
 * origin is that center. During a drag only the layers turn, and the angle is worked into the
 * start angle and the sectors when the drag ends. Expanding and collapsing is reported as an event
 * with the new set of keys, while the nodes stay as they are.
 */
import type { EventCallback, Id } from '../../plx/component/contract.ts';
import { Matrix } from '../../plx/geom/matrix.ts';
import { Point } from '../../plx/geom/point.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import { EventFactory } from '../../plx/input/eventFactory.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Circle } from '../../plx/shapes/circle.ts';
import type { Shape } from '../../plx/shapes/shape.ts';
import { Agent } from '../../plx/util/agent.ts';
import { strings, TreeViewDefaults } from '../hierarchyDefaults.ts';
import { TreeViewKeyboardHandler } from '../hierarchyEventManager.ts';
import { TreeView } from '../hierarchyView.ts';
import { calcAngle } from './sector.ts';
import { RotationPeer, SunburstEventManager } from './sunburstEventManager.ts';
import { getTotalRadius, layoutSunburst } from './sunburstLayout.ts';
import { SunburstNode, type SunburstView } from './sunburstNode.ts';
import type { ExpandedKeys, SunburstNodeOptions, SunburstOptions } from './sunburstOptions.ts';

/**
 * The start angle is in degrees here and in radians in the view. Since the lower half of the
 * circle is below 180, 270 makes the first node start at the top.
 */
class SunburstDefaults extends TreeViewDefaults<SunburstNodeOptions, SunburstOptions> {
  constructor(context?: Context) {
    super(
      {
        translations: { ...strings, componentName: 'Sunburst' },
        rotation: 'off',
        startAngle: 270,
        rootNodeContent: {},
        nodeDefaults: {
          labelDisplay: 'auto',
          labelHalign: 'center',
          showDisclosure: 'off',
          borderColor: '#FFFFFF',
          borderWidth: 1,
          hoverColor: '#FFFFFF',
          selectedInnerColor: '#FFFFFF',
          selectedOuterColor: '#000000',
        },
      },
      context,
    );
  }
}

const FULL_TURN = 2 * Math.PI;
/** Width of the ring that the user drags to rotate the sunburst, in pixels. */
const HANDLE_WIDTH = 16;

const toRadians = (degrees: number) => (degrees * Math.PI) / 180;

/** Draws a tree as rings: the root in the center, and each node's children around it. */
export class Sunburst extends TreeView<SunburstNode, SunburstNodeOptions, SunburstOptions> implements SunburstView {
  protected override readonly Defaults: SunburstDefaults;
  protected override EventManager: SunburstEventManager;
  /**
   * Origin of the sectors: the layers are moved here, so nodes don't include it in their own
   * geometry.
   */
  #center = new Point(0, 0);
  /**
   * Zero means that there is no room, and then no node gets a layout.
   */
  #radius = 0;
  /** Angle at which the first node starts, in radians. */
  #startAngle = 0;
  /**
   * Angle of the pointer when the drag started, in radians.
   */
  #dragStartAngle = 0;
  /**
   * Angle turned since the drag started, which isn't part of #startAngle yet. It is 0 again once
   * the drag has ended.
   */
  #rotation = 0;
  #nodesLayer: Container;
  #selectedLayer: Container;
  #effectsLayer: Container;

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.Defaults = new SunburstDefaults(context);
    this.EventManager = new SunburstEventManager(context, callback, this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new TreeViewKeyboardHandler(this.EventManager));
    // Render replaces these layers, but the getters and the rotation need some before the first
    // rendering.
    [this.#nodesLayer, this.#selectedLayer, this.#effectsLayer] = [
      new Container(context),
      new Container(context),
      new Container(context),
    ];
  }

  protected override CreateNode(options: SunburstNodeOptions): SunburstNode {
    return new SunburstNode(this, options);
  }

  getCenterPoint(): Point {
    return this.#center;
  }

  getSelectedLayer(): Container {
    return this.#selectedLayer;
  }

  getEffectsLayer(): Container {
    return this.#effectsLayer;
  }

  /**
   * A node whose extent reaches this value is labeled as a full circle.
   */
  __getAngleExtent(): number {
    return FULL_TURN;
  }

  __isRotationEnabled(): boolean {
    return this.Options.rotation === 'on';
  }

  protected override Layout({ x, y, w, h }: Rectangle): void {
    this.#center = new Point(x + w / 2, y + h / 2);
    const handle = this.__isRotationEnabled() ? HANDLE_WIDTH : 0;
    // Leaves room for the handle and a margin of 2 pixels. A space of 400 by 300 gives 132 with
    // rotation and 148 without.
    this.#radius = Math.max(0, Math.min(w, h) / 2 - handle - 2);
    this.#startAngle = toRadians(this.Options.startAngle ?? 0);
    this.#layoutNodes();
  }

  #layoutNodes(): void {
    const root = this.getRootNode();
    // Nodes that the layout doesn't reach, such as those below a collapsed node, would otherwise
    // keep their old layout and still be drawn.
    for (const node of this.getNodes()) node.clearLayout();
    if (!root || this.#radius === 0) return;
    const order = { isSorted: this.Options.sorting === 'on', isRightToLeft: Agent.isRightToLeft(this.getCtx()) };
    // The first argument is the number of pixels per unit. If the radius is 132 and the rings take
    // 2.5 units, a unit is 52.8 pixels.
    layoutSunburst<SunburstNode>(
      this.#radius / getTotalRadius<SunburstNode>(root),
      root,
      this.#startAngle,
      FULL_TURN,
      order,
    );
  }

  protected override Render(container: Container): void {
    const context = this.getCtx();
    const centeredLayers = new Container(context);
    centeredLayers.setTranslate(this.#center.x, this.#center.y);
    [this.#nodesLayer, this.#selectedLayer, this.#effectsLayer] = [
      new Container(context),
      new Container(context),
      new Container(context),
    ];
    // Added before the other layers, so the handle lies below them.
    if (this.__isRotationEnabled()) centeredLayers.addChild(this.#createHandle());
    // The order decides what covers what: selected nodes are above the others, and effects are
    // above both.
    for (const layer of [this.#nodesLayer, this.#selectedLayer, this.#effectsLayer]) centeredLayers.addChild(layer);
    container.addChild(centeredLayers);
    this.getRootNode()?.render(this.#nodesLayer);
    // New data can arrive while the user is dragging.
    this.#turnLayers();
  }

  #createHandle(): Circle {
    // The stroke is centered on the circle. For a radius of 132 the circle has 141, so the handle
    // reaches from 133 to 149 and doesn't touch the nodes.
    const handle = new Circle(this.getCtx(), 0, 0, this.#radius + HANDLE_WIDTH / 2 + 1);
    handle.setFill();
    handle.setStroke(new Stroke('#000000', 0.06, HANDLE_WIDTH));
    handle.setCursor('grab');
    // A drag rotates the sunburst if it starts on an object with this peer.
    this.EventManager.associate(handle, new RotationPeer());
    return handle;
  }

  protected override GetDropSite(node: SunburstNode): Shape | undefined {
    const site = node.copySector();
    // The copy has the coordinates of the layers, so it has to be moved to the center itself.
    site?.setTranslate(this.#center.x, this.#center.y);
    return site;
  }

  /**
   * Reports that the user wants to expand or collapse a node. The displayed nodes only change when the option
   * `expanded` does.
   */
  expandCollapseNode(node: SunburstNode): void {
    const id: Id = node.getId();
    const { expanded, _widgetConstructor } = this.Options;
    const isOpen = node.isDisclosed();
    // Without the option all nodes are open, so the set starts with all their ids. Collapsing b in
    // a, b and c then reports a and c.
    const expandedKeys: ExpandedKeys = expanded ?? new OpenKeys(this.getNodes().map((each) => each.getId()));
    // Stores the id instead of the node, whose open state is fixed when it is created. This comes
    // before the event, in case a listener changes the options at once.
    this.__setNavigableIdToFocus(id);
    this.EventManager.endRollover();
    const newKeys = isOpen ? expandedKeys.delete([id]) : expandedKeys.add([id]);
    const type = isOpen ? 'collapse' : 'expand';
    this.dispatchEvent(EventFactory.newExpandCollapseEvent(type, id, node.getOptions(), _widgetConstructor, newKeys));
  }

  /**
   * Starts a new rotation. The keyboard passes 0, so that the angle it then gives to __rotate is
   * the whole step.
   */
  __setRotationAnchor(angle: number): void {
    this.#dragStartAngle = angle;
    this.#rotation = 0;
  }

  __startRotation(x: number, y: number): void {
    this.__setRotationAnchor(this.#angleAt(x, y));
  }

  __continueRotation(x: number, y: number): void {
    // Measured from the start of the drag and not from the last move, so errors don't add up.
    this.__rotate(this.#angleAt(x, y) - this.#dragStartAngle);
  }

  /** Rotates the whole picture while the user drags. */
  __rotate(angle: number): void {
    this.#rotation = angle;
    this.#turnLayers();
    this.#reportAngle(false);
  }

  #turnLayers(): void {
    const matrix = new Matrix().rotate(this.#rotation);
    for (const layer of [this.#nodesLayer, this.#selectedLayer]) layer.setMatrix(matrix);
  }

  /** Lays out the nodes at their new angles, so that labels are upright again. */
  __endRotation(): void {
    // The rotation moves into the start angle and the layers turn back before the nodes are laid
    // out. Otherwise the turn would be applied twice. From 270 degrees, a drag by 30 ends with a
    // start angle of 300 and unturned layers.
    this.#startAngle += this.#rotation;
    this.#rotation = 0;
    this.#turnLayers();
    // Layout reads the option again, so without this the next layout would undo the rotation.
    this.Options.startAngle = (this.#startAngle * 180) / Math.PI;
    // The sectors must be up to date before the shapes and labels are redrawn from them.
    this.#layoutNodes();
    this.getRootNode()?.updateShapes();
    this.#reportAngle(true);
  }

  #reportAngle(isComplete: boolean): void {
    // Not reduced to one turn: 270 degrees and a rotation by 100 are reported as 370.
    const degrees = ((this.#startAngle + this.#rotation) * 180) / Math.PI;
    this.dispatchEvent(EventFactory.newSunburstRotationEvent(degrees, isComplete));
  }

  #angleAt(x: number, y: number): number {
    return calcAngle(x - this.#center.x, y - this.#center.y);
  }
}

/** Used if the application doesn't set the option `expanded`. */
class OpenKeys implements ExpandedKeys {
  readonly #keys: ReadonlySet<Id>;

  constructor(keys: Iterable<Id>) {
    this.#keys = new Set(keys);
  }

  has(key: Id): boolean {
    return this.#keys.has(key);
  }

  /**
   * Returns a new set, as delete does, so keys that were handed out in an event don't change
   * later. Adding a key twice has no effect.
   */
  add(keys: readonly Id[]): OpenKeys {
    return new OpenKeys([...this.#keys, ...keys]);
  }

  delete(keys: readonly Id[]): OpenKeys {
    return new OpenKeys([...this.#keys].filter((key) => !keys.includes(key)));
  }
}
