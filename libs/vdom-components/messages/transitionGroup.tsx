import { cloneElement, type VNode } from 'preact';
import { useLayoutEffect, useReducer, useRef } from 'preact/hooks';
import { useLatest } from '../hooks/useLatest.ts';
import { mergeLeavingItems } from './mergeLeavingItems.ts';

export interface TransitionItem {
  readonly key: string | number;
  /** The component must pass a `ref` on to its element. */
  readonly content: VNode;
  /** Called with the element after it was added. */
  readonly onEntering?: ((element: Element) => void) | undefined;
  /** The element stays until this promise settles. Without the callback, it's removed immediately. */
  readonly onExiting?: ((element: Element) => Promise<void>) | undefined;
}

/** Shows items that can be animated separately when they appear and disappear. */
export function TransitionGroup({ items }: { readonly items: readonly TransitionItem[] }) {
  const shownItems = useRef(items);
  const removed = useRef(new Set<TransitionItem>());
  const [, renderAgain] = useReducer((count: number) => count + 1, 0);
  const isPresent = ({ key }: TransitionItem) => items.some((item) => item.key === key);
  shownItems.current = mergeLeavingItems(
    shownItems.current,
    items,
    (item) => Boolean(item.onExiting) && !removed.current.has(item),
  );
  removed.current.clear();
  const removeItem = (item: TransitionItem) => {
    removed.current.add(item);
    renderAgain(undefined);
  };
  return (
    <>
      {shownItems.current.map((item) => (
        <Transition key={item.key} item={item} isLeaving={!isPresent(item)} onExited={removeItem} />
      ))}
    </>
  );
}

interface TransitionProps {
  readonly item: TransitionItem;
  readonly isLeaving: boolean;
  readonly onExited: (item: TransitionItem) => void;
}

function Transition({ item, isLeaving, onExited }: TransitionProps) {
  const element = useRef<Element>(null);
  const latest = useLatest({ item, onExited });
  useLayoutEffect(() => {
    const { current } = latest;
    if (!element.current) return undefined;
    if (!isLeaving) {
      current.item.onEntering?.(element.current);
      return undefined;
    }
    // The item may be added again before it's removed.
    let isAddedAgain = false;
    const finish = () => {
      if (!isAddedAgain) latest.current.onExited(current.item);
    };
    void current.item.onExiting?.(element.current).then(finish, finish);
    return () => {
      isAddedAgain = true;
    };
  }, [isLeaving, latest]);
  return cloneElement(item.content, { ref: element });
}
