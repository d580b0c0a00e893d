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
      <svg xmlns="http://www.w3.org/2000/svg" width="16" height="16" viewBox="0 0 16 16" aria-hidden="true">
        <path
          d="M7.247 11.14 2.451 5.658C1.885 5.013 2.345 4 3.204 4h9.592a1 1 0 0 1 .753 1.659l-4.796 5.48a1 1 0 0 1-1.506 0z"
          fill="currentColor"
          fill-rule="evenodd"
        />
      </svg>
    </span>
  );
}
