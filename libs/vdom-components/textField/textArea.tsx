/*
 * Adds two multi-line fields to `TextInput`, one with a given number of rows and one that grows.
 * Both remove the Enter handler from the control props and pass their row count to the read-only
 * display too. `GrowingArea` leaves the height to the browser if CSS can do it, and otherwise
 * measures the text.
 */
import { useLayoutEffect, useRef } from 'preact/hooks';
import { classNames } from '../utils/classNames.ts';
import type { ResizeMode } from './textField.tsx';
import { type ControlProps, type LengthProps, TextInput, type TextInputProps } from './textInput.tsx';

interface AreaProps extends TextInputProps, LengthProps {
  readonly resize?: ResizeMode | undefined;
}

export interface TextAreaProps extends AreaProps {
  readonly rows?: number | undefined;
}

export interface TextAreaAutosizeProps extends AreaProps {
  readonly minRows?: number | undefined;
  /** Undefined for no limit. */
  readonly maxRows?: number | undefined;
}

const defaultRows = 2;

/** Removes the handler for Enter, which starts a new line here instead of committing the text. */
const withoutEnterHandler = ({ onKeyDown, ...control }: ControlProps<HTMLTextAreaElement>) => control;

/** Text field with several lines. */
export const TextArea = ({ rows = defaultRows, ...props }: TextAreaProps) => (
  <TextInput<HTMLTextAreaElement>
    {...props}
    variant="textarea"
    fixedControl={{ as: 'textarea', rows }}
    control={(control) => <textarea {...withoutEnterHandler(control)} rows={rows} />}
  />
);

/** Text field with several lines that adapts its height to the text. */
export const TextAreaAutosize = ({ minRows = 1, maxRows, ...props }: TextAreaAutosizeProps) => (
  <TextInput<HTMLTextAreaElement>
    {...props}
    variant="textarea"
    fixedControl={{ as: 'textarea', rows: minRows }}
    control={(control) => <GrowingArea {...withoutEnterHandler(control)} minRows={minRows} maxRows={maxRows} />}
  />
);

type GrowingProps = ReturnType<typeof withoutEnterHandler> & Pick<TextAreaAutosizeProps, 'minRows' | 'maxRows'>;

function GrowingArea({ minRows, maxRows, ...control }: GrowingProps) {
  const { ref, value } = control;
  const isSizedByBrowser = useRef(CSS.supports('field-sizing', 'content'));
  // Runs before the browser paints, so the old height doesn't flash. The height goes back to
  // `auto` first, because `scrollHeight` is never less than the visible height, and the area
  // couldn't shrink after text was deleted.
  useLayoutEffect(() => {
    const { current: area } = ref;
    if (isSizedByBrowser.current || !area) return;
    area.style.blockSize = 'auto';
    area.style.blockSize = `${area.scrollHeight}px`;
  }, [ref, value]);
  // The bounds count in lines: `minRows` 2 and `maxRows` 5 give `2lh` and `5lh`. Without
  // `maxRows`, no maximum is set.
  const style = { minBlockSize: `${minRows}lh`, maxBlockSize: maxRows === undefined ? '' : `${maxRows}lh` };
  return <textarea {...control} class={classNames([control.class, 'kx-text-field-growing'])} rows={1} style={style} />;
}
