/*
 * Picks one help text for a field and hands it on as properties for the component that renders it,
 * together with the source link and its text. Hints that validators have ready are read again in
 * each rendering. Hints that come as promises are awaited in an effect, kept in state and appended
 * in a later rendering, so the text can grow after the field has appeared.
 */
import type { ConverterLike } from 'kxs/kxconverter';
import { getHints, getPendingHints } from 'kxs/kxvalidation-checks';
import { useEffect, useState } from 'preact/hooks';
import type { AddBusyState } from '../formField/busyState.ts';
import type { FieldValidator } from '../formField/properties.ts';

type HintDisplay = 'display' | 'none' | null | undefined;
type Text = string | null | undefined;
type Validators = readonly FieldValidator[] | null | undefined;

interface AssistanceOptions {
  readonly help?: { readonly instruction?: Text } | null | undefined;
  readonly helpHints?:
    | { readonly definition?: Text; readonly source?: Text; readonly sourceText?: Text }
    | null
    | undefined;
  readonly validators?: Validators;
  readonly converter?: Pick<ConverterLike, 'getHint'> | null | undefined;
  readonly displayOptions?:
    | { readonly validatorHint?: HintDisplay; readonly converterHint?: HintDisplay }
    | null
    | undefined;
  /** If set, the page counts as busy while hints of validators are being fetched. */
  readonly addBusyState?: AddBusyState;
}

/** Help properties of the fields in `vdom-components`. */
interface Assistance {
  readonly assistiveText?: string;
  readonly helpSourceLink?: string;
  readonly helpSourceText?: string;
}

/** Chooses the most important help text for a field, and passes on the link to more help. */
export function useAssistiveText(options: AssistanceOptions): Assistance {
  const { help, helpHints, converter, displayOptions, validators, addBusyState } = options;
  const validatorHint = useValidatorHint(validators, addBusyState);
  // The first non-empty text wins: instruction, validator hints, definition, converter hint. An
  // empty string or a hint set to 'none' falls through to the next source.
  const assistiveText =
    help?.instruction ||
    (displayOptions?.validatorHint !== 'none' && validatorHint) ||
    helpHints?.definition ||
    (displayOptions?.converterHint !== 'none' && converter?.getHint?.());
  // Spreading an empty string, false or undefined adds nothing, so a missing text leaves its
  // property out altogether.
  return {
    ...(assistiveText && { assistiveText }),
    ...(helpHints?.source && { helpSourceLink: helpHints.source }),
    ...(helpHints?.sourceText && { helpSourceText: helpHints.sourceText }),
  };
}

/** Returns one line per hint: first those available immediately, then those that had to be fetched. */
function useValidatorHint(validators: Validators, addBusyState?: AddBusyState): string {
  // `of` remembers the list that the hints belong to. Without it, hints of the previous validators
  // would stay visible until the new ones arrive.
  const [fetchedHints, setFetchedHints] = useState<{ readonly of: Validators; readonly hints: readonly string[] }>();
  useEffect(() => {
    const pending = getPendingHints(validators ?? []);
    if (pending.length === 0) return undefined;
    let isCurrent = true;
    const end = addBusyState?.('resolving the async validator hints');
    // `allSettled` doesn't reject, so one failed hint is dropped without losing the others, and
    // the busy state ends in either case.
    void Promise.allSettled(pending).then((answers) => {
      const values = answers.map((answer) => answer.status === 'fulfilled' && answer.value);
      const hints = values.filter((hint): hint is string => typeof hint === 'string' && hint !== '');
      // Answers for a replaced list or a removed component are ignored, but their busy state must
      // still end below.
      if (isCurrent) setFetchedHints({ of: validators, hints });
      end?.();
    });
    return () => {
      isCurrent = false;
    };
  }, [validators]);
  // Lists are compared by identity, here and in the effect, so a new array with the same
  // validators fetches the hints again.
  return [...getHints(validators ?? []), ...(fetchedHints?.of === validators ? (fetchedHints?.hints ?? []) : [])].join(
    '\n',
  );
}
