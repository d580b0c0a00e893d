import type { ComponentChildren, Ref } from 'preact';

interface Props {
  readonly ref: Ref<HTMLDivElement>;
  readonly isDisabled: boolean;
  readonly 'aria-label'?: string | undefined;
  readonly 'aria-labelledby'?: string | undefined;
  readonly 'aria-describedby'?: string | undefined;
  readonly children: ComponentChildren;
}

/** Shows all of a value that nobody may change. An input would cut it off. */
export function FixedText({ isDisabled, ...props }: Props) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: it wraps, and grows with its text
    <div
      {...props}
      class="kx-text-field-readonly"
      role="textbox"
      tabIndex={isDisabled ? -1 : 0}
      aria-readonly="true"
      aria-disabled={isDisabled}
    />
  );
}
