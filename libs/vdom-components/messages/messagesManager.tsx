import { createContext, type VNode } from 'preact';
import { useContext } from 'preact/hooks';
import { Logger } from '../utils/logger.ts';
import { TransitionGroup } from './transitionGroup.tsx';

interface MessagesContextValue {
  /** Marks the page as busy during an animation. Returns a function that ends this. */
  readonly addBusyState?: (description: string) => () => void;
}

export const MessagesContext = createContext<MessagesContextValue>({});

type Phase = 'enter' | 'exit';

export interface MessageItem<Data> {
  readonly key: string | number;
  readonly data: Data;
}

export interface AnimationProps {
  /** Effects for messages that appear or disappear. They are passed to `startAnimation`. */
  readonly animations?: Readonly<Partial<Record<Phase, unknown>>> | undefined;
  readonly startAnimation?: ((element: Element, phase: Phase, effect: unknown) => Promise<boolean>) | undefined;
}

interface Props<Data> extends AnimationProps {
  readonly data: readonly MessageItem<Data>[];
  /** Renders a message. The component must pass a `ref` on to its element. */
  readonly children: (message: { readonly index: number; readonly item: MessageItem<Data> }) => VNode;
  readonly onMessageWillRemove?: ((key: string | number, index: number, element: Element) => void) | undefined;
}

const skipAnimation = async () => false;

/** Shows messages below each other, and animates them when they appear and disappear. */
export function MessagesManager<Data>(props: Props<Data>) {
  const { data, children, animations, startAnimation = skipAnimation, onMessageWillRemove } = props;
  const { addBusyState } = useContext(MessagesContext);

  const animate = async (element: Element, phase: Phase) => {
    const effect = animations?.[phase];
    if (!effect) return;
    const endBusyState = addBusyState?.(`performing message animation - ${phase}`);
    try {
      await startAnimation(element, phase, effect);
    } catch (error) {
      Logger.warn(`Kestrix Message(common): Failed to animate a message. ${error}`);
    } finally {
      endBusyState?.();
    }
  };
  const exit = async (element: Element, key: string | number, index: number) => {
    await animate(element, 'exit');
    onMessageWillRemove?.(key, index, element);
  };
  const hasExitStep = Boolean(animations?.exit) || Boolean(onMessageWillRemove);
  const items = data.map((item, index) => ({
    key: item.key,
    content: children({ index, item }),
    onEntering: (element: Element) => void animate(element, 'enter'),
    onExiting: hasExitStep ? (element: Element) => exit(element, item.key, index) : undefined,
  }));
  return <TransitionGroup items={items} />;
}
