/*
 * Wraps `TextInput` in a password field whose toggle switches the input between the types password
 * and text. `InputPassword` owns the state, and `RevealToggle` only reports the wanted value. A
 * read-only field stays masked, because `TextInput` then draws `fixedControl` instead of the
 * control and its toggle.
 */
import { useState } from 'preact/hooks';
import { useTranslationBundle } from '../hooks/environment.ts';
import { iconsThemed } from '../icons/themedIcons.tsx';
import { LiveRegion } from '../layout/liveRegion.tsx';
import { componentTextsId } from '../translationBundle/index.ts';
import { TextInput, type TextInputProps } from './textInput.tsx';

const { ViewIcon, ViewHideIcon } = iconsThemed;

export interface InputPasswordProps extends TextInputProps {
  /** Whether users can show the typed password. */
  readonly hasRevealToggle?: 'always' | 'never' | undefined;
}

/** Password field. The password stays hidden unless the user shows it. */
export function InputPassword({ hasRevealToggle = 'always', ...props }: InputPasswordProps) {
  // Starts as undefined rather than false, so that `RevealToggle` can tell "not pressed yet" from
  // "hidden again".
  const [isRevealed, setRevealed] = useState<boolean>();
  const hasToggle = hasRevealToggle === 'always' && !props.isDisabled;
  // Without a toggle, the type is password whatever the state says, so setting `isDisabled` also
  // masks a revealed password.
  const kind = hasToggle && isRevealed ? ({ type: 'text' } as const) : ({ type: 'password' } as const);
  return (
    <TextInput<HTMLInputElement>
      {...props}
      fixedControl={{ as: 'input', type: 'password' }}
      control={(control) => <input {...control} {...kind} autocapitalize="off" spellcheck={false} />}
      endContent={hasToggle && <RevealToggle isRevealed={isRevealed} onToggle={setRevealed} />}
    />
  );
}

interface ToggleProps {
  /** Undefined until the button has been pressed. */
  readonly isRevealed: boolean | undefined;
  readonly onToggle: (isRevealed: boolean) => void;
}

function RevealToggle({ isRevealed, onToggle }: ToggleProps) {
  const texts = useTranslationBundle(componentTextsId);
  const label = isRevealed ? texts.inputPassword_hide() : texts.inputPassword_show();
  // The presses lead from undefined to true and then to false. Only false fills the live region,
  // so nothing is announced when the field first appears.
  return (
    <>
      <button
        type="button"
        class="vkm-icon-button kx-text-field-reveal"
        aria-label={label}
        title={label}
        // Keeps the focus in the field, and the on-screen keyboard open.
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => onToggle(!isRevealed)}
      >
        {isRevealed ? <ViewHideIcon /> : <ViewIcon />}
      </button>
      <LiveRegion>{isRevealed === false ? texts.inputPassword_hidden() : ''}</LiveRegion>
    </>
  );
}
