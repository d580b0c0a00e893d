import { useState } from 'preact/hooks';
import { useTranslationBundle } from '../hooks/environment.ts';
import { iconsThemed } from '../icons/themedIcons.tsx';
import { LiveRegion } from '../layout/liveRegion.tsx';
import { componentTextsId } from '../translationBundle/index.ts';
import { TextInput, type TextInputProps } from './textInput.tsx';

const { ViewIcon, ViewHideIcon } = iconsThemed;

export interface InputPasswordProps extends TextInputProps {
  /** Whether users can look at what they wrote. */
  readonly hasRevealToggle?: 'always' | 'never' | undefined;
}

/** A field for a password, which nobody can read over its writer's shoulder. */
export function InputPassword({ hasRevealToggle = 'always', ...props }: InputPasswordProps) {
  const [isRevealed, setRevealed] = useState<boolean>();
  const hasToggle = hasRevealToggle === 'always' && !props.isDisabled;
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
  /** Undefined until it has been pressed. */
  readonly isRevealed: boolean | undefined;
  readonly onToggle: (isRevealed: boolean) => void;
}

function RevealToggle({ isRevealed, onToggle }: ToggleProps) {
  const texts = useTranslationBundle(componentTextsId);
  const label = isRevealed ? texts.inputPassword_hide() : texts.inputPassword_show();
  return (
    <>
      <button
        type="button"
        class="vkm-icon-button kx-text-field-reveal"
        aria-label={label}
        title={label}
        // The focus stays in the field, and with it the keyboard of the phone.
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => onToggle(!isRevealed)}
      >
        {isRevealed ? <ViewHideIcon /> : <ViewIcon />}
      </button>
      <LiveRegion>{isRevealed === false ? texts.inputPassword_hidden() : ''}</LiveRegion>
    </>
  );
}
