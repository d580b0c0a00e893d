import type { ComponentChildren } from 'preact';

/** "conditionally" shows the icon only if the field has a value, and is focused or hovered. */
export type ClearIconDisplay = 'always' | 'conditionally' | 'never';

interface Options {
  readonly clearIcon: ComponentChildren;
  readonly display?: ClearIconDisplay | undefined;
  readonly hasValue?: boolean | undefined;
  readonly isEnabled?: boolean | undefined;
  readonly isFocused?: boolean | undefined;
  readonly isHover?: boolean | undefined;
}

/** Returns the icon that clears a field, or null if it shouldn't be shown. */
export function useClearIcon(options: Options): ComponentChildren {
  const { clearIcon, display, hasValue = false, isEnabled = true, isFocused = false, isHover = false } = options;
  const isShown = display === 'always' || (display === 'conditionally' && hasValue && (isFocused || isHover));
  return isEnabled && isShown ? clearIcon : null;
}
