import { createContext, type VNode } from 'preact';
import { useContext } from 'preact/hooks';
import { Logger } from '../utils/logger.ts';
import { TransitionGroup } from './transitionGroup.tsx';

interface MessagesContextValue {
  /** Keeps the page busy during a movement. Returns a function that ends it. */
  readonly addBusyState?: (description: string) => () => void;
}

export const MessagesContext = createContext<MessagesContextValue>({});

type Phase = 'enter' | 'exit';

export interface MessageItem<Data> {
  readonly key: string | number;
  readonly data: Data;
}

export interface AnimationProps {
  /** What moves a message as it comes and as it goes. */
  readonly animations?: Readonly<Partial<Record<Phase, unknown>>> | undefined;
  readonly startAnimation?: ((element: Element, phase: Phase, effect: unknown) => Promise<boolean>) | undefined;
}

interface Props<Data> extends AnimationProps {
  readonly data: readonly MessageItem<Data>[];
  /** Has to pass a `ref` on to its element. */
  readonly children: (message: { readonly index: number; readonly item: MessageItem<Data> }) => VNode;
  readonly onMessageWillRemove?: ((key: string | number, index: number, element: Element) => void) | undefined;
}

const standStill = async () => false;

/** Shows messages one below the other, and moves them as they come and go. */
export function MessagesManager<Data>(props: Props<Data>) {
  const { data, children, animations, startAnimation = standStill, onMessageWillRemove } = props;
  const { addBusyState } = useContext(MessagesContext);

  const move = async (element: Element, phase: Phase) => {
    const effect = animations?.[phase];
    if (!effect) return;
    const end = addBusyState?.(`performing message animation - ${phase}`);
    try {
      await startAnimation(element, phase, effect);
    } catch (error) {
      Logger.warn(`Kestrix Message(common): A message could not be moved. ${error}`);
    } finally {
      end?.();
    }
  };
  const leave = async (element: Element, key: string | number, index: number) => {
    await move(element, 'exit');
    onMessageWillRemove?.(key, index, element);
  };
  const mayTakeTime = Boolean(animations?.exit) || Boolean(onMessageWillRemove);
  const items = data.map((item, index) => ({
    key: item.key,
    content: children({ index, item }),
    onEntering: (element: Element) => void move(element, 'enter'),
    onExiting: mayTakeTime ? (element: Element) => leave(element, item.key, index) : undefined,
  }));
  return <TransitionGroup items={items} />;
}
