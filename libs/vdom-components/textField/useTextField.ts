/*
 * Derives the ids, context state and style variants of a field's parts from one set of options.
 * One generated base id gets a suffix for each part, so the label refers to the very id that the
 * input receives. The most severe message selects the variants of label and field, and an error
 * also marks the input as invalid.
 */
import { useMemo } from 'preact/hooks';
import type { FormFieldState, FormSettings } from '../hooks/formContext.ts';
import { useId } from '../hooks/useId.ts';
import { type FieldMessage, mostSevere } from '../messages/severity.ts';
import type { LabelVariant } from '../visuals/label.tsx';

type LabelEdge = FormSettings['labelEdge'];

/** Type of a field, and the severity of its messages. */
export type FieldVariant = 'textarea' | 'error' | 'warning' | 'textareaError' | 'textareaWarning';

interface Options {
  /** Id of the root element. The other parts have their own ids. */
  readonly id?: string | undefined;
  readonly isDisabled?: boolean | undefined;
  readonly isFocused?: boolean | undefined;
  readonly isLoading?: boolean | undefined;
  readonly isReadonly?: boolean | undefined;
  readonly labelEdge?: LabelEdge | undefined;
  readonly messages?: readonly FieldMessage[] | undefined;
  readonly value?: unknown;
  readonly variant?: 'textarea' | undefined;
}

/** Connects the parts of a field by ids, shared state and matching styles. */
export function useTextField(options: Options) {
  const { id, isDisabled = false, isFocused = false, isLoading = false, isReadonly = false, labelEdge } = options;
  const baseId = useId();
  // Only undefined and the empty string count as empty, so 0, false and null are values.
  const hasValue = options.value !== undefined && options.value !== '';
  // Memoized so that consumers of the context get the same object until one of these inputs
  // changes.
  const formFieldContext = useMemo<FormFieldState>(() => {
    // Read-only takes precedence over disabled. The disabled state leaves out the focus.
    if (isReadonly) return { hasValue, isFocused, isLoading, isReadonly };
    return isDisabled ? { hasValue, isDisabled, isLoading } : { hasValue, isFocused, isLoading };
  }, [hasValue, isDisabled, isFocused, isLoading, isReadonly]);

  const severity = mostSevere(options.messages);
  const inputId = isReadonly ? undefined : `${baseId}-input`;
  const assistanceId = isReadonly || isDisabled ? undefined : `${baseId}-ua`;
  return {
    baseId,
    formFieldContext,
    inputProps: {
      id: inputId,
      ariaDescribedby: assistanceId,
      ariaInvalid: severity === 'error' ? ('true' as const) : undefined,
    },
    labelProps: {
      forId: inputId,
      id: labelEdge === 'none' ? undefined : `${baseId}-label`,
      variant: labelVariantOf(labelEdge, severity),
    },
    textFieldProps: { id: id ?? baseId, variant: fieldVariantOf(options.variant, severity) },
    userAssistanceProps: { id: assistanceId },
  };
}

/**
 * Only an inside label reflects the severity: "inside" with a warning becomes "insideWarning",
 * while other edges pass through unchanged.
 */
function labelVariantOf(edge: LabelEdge | undefined, severity: FieldMessage['severity']): LabelVariant | undefined {
  if (edge !== 'inside') return edge === 'none' ? undefined : edge;
  if (severity === 'error') return 'insideError';
  return severity === 'warning' ? 'insideWarning' : 'inside';
}

/**
 * A text area with an error gives "textareaError". Without an error or warning, the kind itself is
 * returned, which is undefined for other fields.
 */
function fieldVariantOf(kind: 'textarea' | undefined, severity: FieldMessage['severity']): FieldVariant | undefined {
  if (severity === 'error') return kind ? 'textareaError' : 'error';
  if (severity === 'warning') return kind ? 'textareaWarning' : 'warning';
  return kind;
}
