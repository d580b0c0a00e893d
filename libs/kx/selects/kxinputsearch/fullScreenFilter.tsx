/*
 * Renders a text field between a back button and, while there is text, a clear button. It keeps no
 * state: the value comes from the caller, and both typing and clearing are reported through
 * onInputChanged.
 */
import { InputSearchTextInput, type InputSearchTextInputProps } from './textInput.tsx';

interface FullScreenFilterProps extends InputSearchTextInputProps {
  readonly cancelLabel: string;
  readonly clearLabel: string;
  readonly onCancel: () => void;
}

/** The search field above suggestions that fill the screen. */
export function FullScreenFilter({ cancelLabel, clearLabel, onCancel, ...field }: FullScreenFilterProps) {
  const clear = () => {
    // Goes the same way as typing, so the caller treats it as an edit to an empty text.
    field.onInputChanged('');
    // The clear button disappears with the text, so the focus must return to the field for the
    // user to go on typing.
    field.inputRef.current?.focus();
  };
  return (
    <div class="kx-text-field kx-inputsearch-filter">
      <div class="kx-text-field-container kx-text-field-has-start-slot">
        <button
          type="button"
          class="vkm-icon-button kx-inputsearch-back-button"
          aria-label={cancelLabel}
          onClick={onCancel}
        >
          <span class="vkm-icon" aria-hidden="true">
            chevron_left
          </span>
        </button>
        <div class="kx-text-field-middle">
          <InputSearchTextInput {...field} />
        </div>
        {field.value !== '' && (
          <button type="button" class="vkm-icon-button kx-inputsearch-clear" aria-label={clearLabel} onClick={clear}>
            <span class="vkm-icon" aria-hidden="true">
              close_circle
            </span>
          </button>
        )}
      </div>
    </div>
  );
}
