import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import { detectDragLeave, isLeaving } from '../../widget/gestures/dragLeave.ts';
import { enableTouchDrags } from '../../widget/gestures/touchDragStart.ts';
import { hasDataType } from '../dnd/dragData.ts';
import { type DropPosition, findPlaceInNode } from '../dnd/dropPosition.ts';
import { DropMarker } from './dropMarker.ts';
import type { TreeDndHost } from './treeDndHost.ts';
import { readTreeDnd, type TreeDnd, type TreeDropDetail } from './treeDndOption.ts';
import { TreeDrag, treeTypes } from './treeDrag.ts';

/** Creates the placeholder node that accepts drops on an empty tree. */
function createPlaceholder(): HTMLElement {
  const node = document.createElement('li');
  node.className = 'kx-tree-node kx-tree-leaf kx-tree-tempnode';
  const link = document.createElement('a');
  const [icon, inner, title] = ['kx-tree-icon', 'kx-tree-icon', 'kx-tree-title'].map((className) =>
    Object.assign(document.createElement('span'), { className }),
  );
  link.href = '#';
  link.tabIndex = -1;
  if (inner && title) link.append(inner, title);
  if (icon) node.append(icon, link);
  return node;
}

/** Time that a drag must rest on a collapsed node to expand it, in milliseconds. */
const expandDelay = 500;
const draggable = 'kx-draggable';
const validDropClass = 'kx-valid-drop';
const activeDropClass = 'kx-active-drop';

interface Target {
  readonly node: HTMLElement;
  readonly position: DropPosition;
}

/** Drag and drop for trees of nested lists: within a tree, and to or from other elements. */
export class TreeDndContext {
  #dnd: TreeDnd = readTreeDnd(undefined);
  /** Aborted when the option changes. */
  #listening = new AbortController();
  readonly #drag: TreeDrag;
  readonly #marker = new DropMarker();
  /** The pressed node, which never accepts the drop. */
  #source: HTMLElement | undefined;
  #target: Target | undefined;
  #placeholder: HTMLElement | undefined;
  #expandTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly host: TreeDndHost) {
    this.#drag = new TreeDrag(host);
  }

  /** Ends the current drag and removes the listeners. */
  _reset(): void {
    this.#listening.abort();
    this.#endDrag();
  }

  /** Reads the tree's option. Unless it enables reordering, writes `reorder: 'disable'` back into it. */
  initDnDOpts(): void {
    const { options } = this.host;
    const { dnd } = options;
    this.#dnd = readTreeDnd(dnd);
    if (!isPlainRecord(dnd)) options.dnd = { reorder: 'disable' };
    else if (!this.#dnd.isReordering) options.dnd = { ...dnd, reorder: 'disable' };
  }

  /** Marks draggable nodes, and adds the listeners. */
  initDnD(): void {
    const { element, list } = this.host;
    const { isReordering, drag, drop } = this.#dnd;
    this.#listening = new AbortController();
    const { signal } = this.#listening;
    const canBeDragged = isReordering || drag !== undefined;
    for (const node of list.querySelectorAll('li')) {
      node.classList.toggle(draggable, canBeDragged);
      if (canBeDragged) node.draggable = true;
      else node.removeAttribute('draggable');
    }
    if (canBeDragged) {
      element.addEventListener('dragstart', (event) => this.#start(event), { signal });
      element.addEventListener('drag', (event) => drag?.drag?.(event, { item: this.#drag.nodes }), { signal });
      element.addEventListener('dragend', (event) => this.#end(event), { signal });
      enableTouchDrags(element, { getStart: (target) => (this.#findNode(target) ? 'rested' : undefined) }, signal);
    }
    if (!isReordering && !drop) return;
    element.addEventListener('dragenter', (event) => this.#enter(event), { signal });
    element.addEventListener('dragover', (event) => this.#over(event), { signal });
    element.addEventListener('dragleave', (event) => this.#leave(event), { signal });
    element.addEventListener('drop', (event) => this.#drop(event), { signal });
    detectDragLeave(element, () => this.#clear(), signal);
  }

  /** Call this after the application has changed the option. */
  handleDnDOptionChange(): void {
    this._reset();
    this.initDnDOpts();
    this.initDnD();
  }

  #start(event: DragEvent): void {
    const node = this.#findNode(event.target);
    // Links and images inside a node are dragged on their own.
    if (!node || event.target !== node) return;
    this.#drag.start(event, node, this.#dnd);
    if (this.#drag.isUnderWay) this.#source = node;
  }

  #end(event: DragEvent): void {
    const item = this.#drag.nodes;
    if (item.length === 0) return;
    this.#endDrag();
    this.#dnd.drag?.dragEnd?.(event, { item });
  }

  #enter(event: DragEvent): void {
    if (!this.#mayDrop(event)) {
      this.#clear();
      return;
    }
    if (this.host.list.childElementCount === 0) {
      this.#placeholder = createPlaceholder();
      this.host.list.append(this.#placeholder);
    }
    const node = this.#findRow(event);
    if (!node) return;
    if (node === this.#target?.node) {
      this.#over(event);
      return;
    }
    this.#setTarget(undefined);
    const position = this.#findPosition(event, node);
    if (!position) return;
    this.#setTarget({ node, position });
    this.#answer(event, this.#dnd.drop?.dragEnter?.(event, this.#describe({ node, position })));
  }

  #over(event: DragEvent): void {
    const node = this.#findRow(event);
    if (!node || !this.#mayDrop(event)) return;
    const position = this.#findPosition(event, node);
    if (!position) {
      this.#setTarget(undefined);
      return;
    }
    this.#setTarget({ node, position });
    this.#answer(event, this.#dnd.drop?.dragOver?.(event, this.#describe({ node, position })));
  }

  #leave(event: DragEvent): void {
    const node = this.#findNode(event.target);
    this.#dnd.drop?.dragLeave?.(event, node && node !== this.#placeholder ? { item: node } : {});
    if (node && node === this.#target?.node && isLeaving(node, event)) this.#setTarget(undefined);
  }

  #drop(event: DragEvent): void {
    const target = this.#target;
    const { isReordering, drop } = this.#dnd;
    const reorder = this.#drag.isUnderWay && isReordering;
    const { nodes } = this.#drag;
    const { item: _item, ...detail } = target ? this.#describe(target) : {};
    this.#clear();
    if (!target) {
      event.preventDefault();
      return;
    }
    const answer = drop?.drop?.(event, { ...detail, reorder });
    const isHandled = Boolean(answer) && !event.defaultPrevented;
    if (!reorder && !drop?.drop) return;
    event.preventDefault();
    event.stopPropagation();
    // The application itself inserts nodes from elsewhere.
    if (reorder && !isHandled) this.host.move(nodes, target.node, target.position);
  }

  /**
   * The tree's own nodes are accepted only for reordering. Nodes of another tree are refused if that tree only allows
   * reordering.
   */
  #mayDrop({ dataTransfer }: DragEvent): boolean {
    const { isReordering, drop } = this.#dnd;
    if (this.#drag.isUnderWay) return isReordering;
    return drop !== undefined && !hasDataType(dataTransfer, treeTypes.reorder);
  }

  /**
   * Accepts the drag if the application's callback has prevented the event's default action or returned false. If it
   * returned nothing, the data type decides.
   */
  #answer(event: DragEvent, answer: unknown): void {
    const hasType = this.#drag.isUnderWay || hasDataType(event.dataTransfer, this.#dnd.drop?.dataTypes);
    if (event.defaultPrevented || answer === false || (answer === undefined && hasType)) {
      event.preventDefault();
      event.stopPropagation();
    } else {
      this.#clear();
    }
  }

  /** Returns where a drop would land relative to a node. Undefined if nothing can be dropped there. */
  #findPosition({ clientY }: DragEvent, node: HTMLElement): DropPosition | undefined {
    if (node === this.#placeholder) return 'first';
    if (node === this.#source) return undefined;
    const { host } = this;
    const isOpen = host.isExpanded(node) && node.querySelector('li') !== null;
    const position = findPlaceInNode(clientY - node.getBoundingClientRect().top, host.nodeHeight, isOpen);
    if (!this.#drag.isUnderWay) return position;
    if (position === 'inside' && !host.isLoaded(node)) return undefined;
    return host.checkMove(this.#drag.nodes, node, position) ? position : undefined;
  }

  #describe({ node, position }: Target): TreeDropDetail {
    return node === this.#placeholder ? { position } : { item: node, reference: node, position };
  }

  /** Returns the row under the pointer. Beside the rows and below the last one, only the pointer's height counts. */
  #findRow({ target, clientY }: DragEvent): HTMLElement | undefined {
    const { element, list } = this.host;
    if (target !== element && !(target instanceof HTMLUListElement)) return this.#findNode(target);
    const { left, width, top, bottom } = list.getBoundingClientRect();
    const height = Math.min(Math.max(clientY, top), bottom - 1);
    return this.#findNode(document.elementFromPoint(left + width / 2, height));
  }

  #findNode(target: EventTarget | null): HTMLElement | undefined {
    const node = target instanceof Element ? target.closest<HTMLElement>('.kx-tree-node') : null;
    return node && this.host.element.contains(node) ? node : undefined;
  }

  #setTarget(target: Target | undefined): void {
    const { host } = this;
    const previous = this.#target;
    this.#target = target;
    if (previous?.node !== target?.node || previous?.position !== target?.position) this.#expandSoon(target);
    if (previous?.node !== target?.node) previous?.node.classList.remove(validDropClass, activeDropClass);
    if (!target) {
      this.#marker.hide();
      return;
    }
    const { node, position } = target;
    node.classList.add(validDropClass, activeDropClass);
    const marked = (position === 'first' && node.querySelector('li')) || node;
    const { left, top, width } = marked.getBoundingClientRect();
    const place = {
      left: left + scrollX,
      top: top + scrollY,
      width,
      height: host.nodeHeight,
      isLeaf: host.isLeaf(node),
    };
    this.#marker.show(position, place, host.isRtl);
  }

  /** Expands a collapsed node under the pointer after a moment, because users can't do that while they are dragging. */
  #expandSoon(target: Target | undefined): void {
    clearTimeout(this.#expandTimer);
    if (target?.position !== 'inside') return;
    const { host } = this;
    const { node } = target;
    if (host.isLeaf(node) || host.isExpanded(node)) return;
    this.#expandTimer = setTimeout(() => host.expand(node), expandDelay);
  }

  #clear(): void {
    this.#setTarget(undefined);
    this.#placeholder?.remove();
    this.#placeholder = undefined;
  }

  #endDrag(): void {
    this.#clear();
    this.#drag.end();
    this.#source = undefined;
  }
}

_registerLegacyNamespaceProp('TreeDndContext', TreeDndContext);
