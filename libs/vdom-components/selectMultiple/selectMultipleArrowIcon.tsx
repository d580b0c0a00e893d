import { usePress } from '../hooks/usePress.ts';
import { classNames } from '../utils/classNames.ts';

interface Props {
  readonly isDisabled?: boolean | undefined;
  readonly size?: 'md' | 'sm' | undefined;
  readonly onClick?: ((event: MouseEvent | KeyboardEvent) => void) | undefined;
}

const ignore = () => {};
/** Keeps the focus in the field. */
const keepFocus = { onMouseDown: (event: MouseEvent) => event.preventDefault() };

/**
 * Opens and closes the list of a field. Hidden from screen readers, whose users can open the list from the field
 * itself.
 */
export function SelectMultipleArrowIcon({ isDisabled = false, size = 'md', onClick = ignore }: Props) {
  const { pressProps } = usePress(onClick, { isDisabled, isSuppressDup: false });
  const classes = [
    'kx-select-multiple-arrow',
    size === 'sm' && 'kx-select-multiple-arrow-sm',
    isDisabled && 'kx-select-multiple-arrow-disabled',
  ];
  return (
    <span {...pressProps} {...keepFocus} class={classNames(classes)} aria-hidden="true" tabIndex={-1}>
      <svg xmlns="http://www.w3.org/2000/svg" width="24" height="24" viewBox="0 0 24 24" aria-hidden="true">
        <path
          d="m6.00803369 8.9999991c3.96646621 4 5.94968971 6 5.94967061 6-.0000192 0 1.9832044-2 5.9496706-6z"
          fill="currentColor"
          fill-rule="evenodd"
        />
      </svg>
    </span>
  );
}
