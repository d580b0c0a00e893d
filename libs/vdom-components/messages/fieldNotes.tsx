import { useTranslationBundle } from '../hooks/environment.ts';
import { componentTextsId } from '../translationBundle/index.ts';
import { Link } from '../visuals/link.tsx';
import { ComponentMessageContainer } from './componentMessage.tsx';
import type { FieldMessage } from './severity.ts';
import './fieldNotes.css';

export interface FieldNotesProps {
  readonly messages?: readonly FieldMessage[] | undefined;
  readonly assistiveText?: string | undefined;
  readonly helpSourceLink?: string | undefined;
  readonly helpSourceText?: string | undefined;
  /** True if a required value is missing. */
  readonly isRequiredShown?: boolean | undefined;
  /** "efficient" reserves room for one line, so that the content below never moves. */
  readonly userAssistanceDensity?: 'reflow' | 'efficient' | undefined;
}

/** Content below a field: its messages or, if there are none, help for filling it in. */
export function FieldNotes({ id, ...props }: FieldNotesProps & { readonly id?: string | undefined }) {
  const { messages = [], assistiveText, helpSourceLink, helpSourceText, isRequiredShown } = props;
  const texts = useTranslationBundle(componentTextsId);
  const shownMessages = messages.filter(({ detail }) => detail);
  const help = assistiveText || (isRequiredShown && texts.userAssistance_required());
  const isNeeded = shownMessages.length > 0 || help || helpSourceLink || props.userAssistanceDensity === 'efficient';
  return (
    <div id={id} class="kx-field-notes" hidden={!isNeeded}>
      <ComponentMessageContainer messages={shownMessages} />
      {shownMessages.length === 0 && help && <div class="kx-field-help">{help}</div>}
      {helpSourceLink && (
        <Link href={helpSourceLink} target="_blank">
          {helpSourceText || texts.userAssistance_learnMore()}
        </Link>
      )}
    </div>
  );
}
