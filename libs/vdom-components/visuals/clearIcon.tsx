import { useTranslationBundle } from '../hooks/environment.ts';
import { usePress } from '../hooks/usePress.ts';
import { componentTextsId } from '../translationBundle/index.ts';
import './clearIcon.css';

interface Props {
  readonly onClick?: ((event: MouseEvent | KeyboardEvent) => void) | undefined;
}

const ignore = () => {};
/** Keeps the focus in the field, and the on-screen keyboard open. */
const keepFocus = { onMouseDown: (event: MouseEvent) => event.preventDefault() };

/** Clears a field. Hidden from screen readers, whose users can clear the field with the keyboard. */
export function ClearIcon({ onClick = ignore }: Props) {
  const texts = useTranslationBundle(componentTextsId);
  const { pressProps } = usePress(onClick);
  return (
    <span
      {...pressProps}
      {...keepFocus}
      class="kx-clear-icon"
      aria-hidden="true"
      tabIndex={-1}
      title={texts.formControl_clear()}
    >
      <svg xmlns="http://www.w3.org/2000/svg" width="24" height="24" viewBox="0 0 24 24" aria-hidden="true">
        <path
          d="M12 1a11 11 0 1 1 0 22a11 11 0 1 1 0-22zm0 9.515L8.485 7 7 8.485 10.515 12 7 15.515 8.485 17 12 13.485 15.515 17 17 15.515 13.485 12 17 8.485 15.515 7z"
          fill="currentColor"
          fill-rule="evenodd"
        />
      </svg>
    </span>
  );
}
