/*
 * Lets somebody try the gesture and press hooks by hand and see what they report. The pad puts the
 * props of four gesture hooks on one element and lists their calls, the buttons show their count
 * and states, and the note opens beside its button. These parts share no state.
 */
import { useRef, useState } from 'preact/hooks';
import {
  autoUpdate,
  flip,
  offset,
  shift,
  useActionable,
  useFloating,
  useLongPress,
  useOutsideClick,
  usePan,
  useSwipe,
  useTap,
  useToggle,
} from '../hooks/index.ts';
import { classNames, mergeProps } from '../utils/index.ts';
import { createSample } from './show.tsx';

const rounded = ({ x, y }: { readonly x: number; readonly y: number }) => `${Math.round(x)}, ${Math.round(y)}`;

/** Lists the gestures that the user makes on it. */
function Pad() {
  const [entries, setEntries] = useState<readonly string[]>([]);
  // Puts the newest entry first and keeps four. The updater gets the latest list, so two gestures
  // before the next render are both kept.
  const add = (text: string) => setEntries((old) => [text, ...old].slice(0, 4));
  const { tapProps } = useTap((at) => add(`Tap at ${rounded(at)}`));
  const { longPressProps } = useLongPress((at) => add(`Long press at ${rounded(at)}`));
  const { swipeProps } = useSwipe(({ direction }) => add(`Swipe ${direction}`));
  const { panProps } = usePan((step) => {
    // Other steps of the pan are skipped, because a single pan could push everything else off the
    // list.
    if (step.status === 'end') add(`Pan to ${rounded(step)}`);
  });
  // Spreading the four objects one after the other would let a later handler replace an earlier
  // one of the same name.
  const props = mergeProps(tapProps, longPressProps, swipeProps, panProps);
  return (
    <div class="kx-sample-pad" {...props}>
      <p>{entries.length > 0 ? 'Go on.' : 'Tap, hold, swipe or pan here.'}</p>
      <ol aria-live="polite">
        {entries.map((text, index) => (
          <li key={entries.length - index}>{text}</li>
        ))}
      </ol>
    </div>
  );
}

function Press({ name, isDisabled = false }: { readonly name: string; readonly isDisabled?: boolean }) {
  const [count, setCount] = useState(0);
  const { actionableProps, isActive, isFocus, isHover } = useActionable(() => setCount((old) => old + 1), {
    isDisabled,
  });
  const states = [isHover && 'hovered', isFocus && 'focused', isActive && 'held down'].filter(Boolean);
  // Uses `aria-disabled` instead of `disabled`, so the button can still get the focus and show
  // that state. Ignoring presses is up to the hook, which gets `isDisabled` too.
  return (
    <button
      {...actionableProps}
      type="button"
      aria-disabled={isDisabled}
      class={classNames(['kx-sample-press', isActive && 'kx-sample-press-active'])}
    >
      <strong>{name}</strong>
      <span>{count === 1 ? 'Pressed once' : `Pressed ${count} times`}</span>
      <span>{states.join(', ') || 'At rest'}</span>
    </button>
  );
}

/**
 * Created outside the component, so that every render passes the same array.
 */
const middleware = [offset(8), flip(), shift({ padding: 12 })];

/** Note beside its button. A click elsewhere closes it. */
function Note() {
  const { bool: isOpen, setFalse: close, toggle } = useToggle();
  const button = useRef<HTMLButtonElement>(null);
  const note = useRef<HTMLParagraphElement>(null);
  const { refs, x, y } = useFloating({ placement: 'bottom-start', middleware, whileElementsMounted: autoUpdate });
  // The button counts as inside. Otherwise a click on it could close the note here, and `toggle`
  // would open it again.
  useOutsideClick({ isDisabled: !isOpen, ref: [button, note], handler: close });
  const position = { top: `${y ?? 0}px`, left: `${x ?? 0}px` };
  return (
    <div class="kx-sample-anchor">
      <button
        type="button"
        class="vkm-button vkm-button-second"
        aria-expanded={isOpen}
        onClick={toggle}
        ref={(element) => {
          // Both the outside click and the positioning need this element. Preact calls the
          // function with null on removal, which clears both.
          button.current = element;
          refs.setReference(element);
        }}
      >
        Who signs?
      </button>
      {isOpen && (
        <p
          class="kx-sample-note"
          style={position}
          ref={(element) => {
            note.current = element;
            refs.setFloating(element);
          }}
        >
          Rosalind Achterberg signs for all three sites. Press anywhere else to close this.
        </p>
      )}
    </div>
  );
}

export const showGestures = createSample(() => (
  <>
    <h3>Gestures</h3>
    <Pad />
    <h3>Buttons with their states</h3>
    <div class="workbench-row">
      <Press name="Next visit" />
      <Press name="Not now" isDisabled />
    </div>
    <h3>Floating note</h3>
    <Note />
  </>
));
