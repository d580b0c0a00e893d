import { useLayoutEffect, useState } from 'preact/hooks';
import { useLatest } from '../hooks/useLatest.ts';
import { type CountBy, calcLength, filter } from '../utils/lengthFilter.ts';
import type { ValueUpdateDetail } from '../utils/valueUpdateDetail.ts';
import { limitTypedText } from './limitTypedText.ts';

type Listener = (detail: ValueUpdateDetail<string>) => void;

interface Options {
  readonly maxLength?: number | undefined;
  readonly maxLengthUnit?: CountBy | undefined;
  readonly value?: string | undefined;
  readonly onInput?: Listener | undefined;
  readonly onCommit?: Listener | undefined;
}

/** Enforces the maximum length of a text, both for typed texts and for values set by the parent component. */
export function useLengthFilter(options: Options) {
  const { maxLength, maxLengthUnit, value } = options;
  const [isMaxLengthExceeded, setExceeded] = useState(false);
  const listeners = useLatest(options);

  // Must run before the parent's own effects. Otherwise, if such an effect sets another value, the shortened old value
  // would replace it.
  useLayoutEffect(() => {
    if (value === undefined) return;
    const fitting = filter(value, maxLength, maxLengthUnit);
    setExceeded(fitting !== value);
    if (fitting === value) return;
    const change = { previousValue: value, value: fitting };
    listeners.current.onInput?.(change);
    listeners.current.onCommit?.(change);
  }, [value, maxLength, maxLengthUnit, listeners]);

  const onFilteredInput: Listener = (detail) => {
    const { previousValue = '', value: proposed = '' } = detail;
    const fitting = limitTypedText(previousValue, proposed, maxLength, maxLengthUnit);
    setExceeded(fitting === previousValue && fitting !== proposed);
    if (fitting !== previousValue) options.onInput?.({ ...detail, value: fitting });
  };
  return {
    isMaxLengthExceeded,
    valueLength: value === undefined ? undefined : calcLength(value, maxLengthUnit),
    onFilteredInput,
  };
}
