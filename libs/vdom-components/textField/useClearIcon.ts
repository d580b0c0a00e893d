import type { ComponentChildren } from 'preact';

/** "conditionally": while there is something to clear, and the user is at the field. */
export type ClearIconDisplay = 'always' | 'conditionally' | 'never';

interface Options {
  readonly clearIcon: ComponentChildren;
  readonly display?: ClearIconDisplay | undefined;
  readonly hasValue?: boolean | undefined;
  readonly isEnabled?: boolean | undefined;
  readonly isFocused?: boolean | undefined;
  readonly isHover?: boolean | undefined;
}

/** The icon that empties a field, while it is of use. */
export function useClearIcon(options: Options): ComponentChildren {
  const { clearIcon, display, hasValue = false, isEnabled = true, isFocused = false, isHover = false } = options;
  const isOfUse = display === 'always' || (display === 'conditionally' && hasValue && (isFocused || isHover));
  return isEnabled && isOfUse ? clearIcon : null;
}
