import './fieldNotes.css';
import { useTranslationBundle } from '../hooks/environment.ts';
import { componentTextsId } from '../translationBundle/index.ts';

export interface FieldMessage {
  /** Absent for an error. */
  readonly severity?: 'error' | 'warning' | 'confirmation' | 'info' | undefined;
  readonly detail?: string | undefined;
}

export interface FieldNotesProps {
  readonly messages?: readonly FieldMessage[] | undefined;
  readonly assistiveText?: string | undefined;
  readonly helpSourceLink?: string | undefined;
  readonly helpSourceText?: string | undefined;
  /** Something has to be chosen, and nothing is yet. */
  readonly isRequiredShown?: boolean | undefined;
  /** "efficient" keeps room for one line, so that nothing below moves. */
  readonly userAssistanceDensity?: 'reflow' | 'efficient' | undefined;
}

export const isError = ({ severity = 'error' }: FieldMessage): boolean => severity === 'error';

/** What stands below a field: its messages or, without any, what helps to fill it in. */
export function FieldNotes({ id, ...props }: FieldNotesProps & { readonly id: string }) {
  const { messages = [], assistiveText, helpSourceLink, helpSourceText, isRequiredShown } = props;
  const texts = useTranslationBundle(componentTextsId);
  const shown = messages.filter(({ detail }) => detail);
  const help = assistiveText || (isRequiredShown && texts.userAssistance_required());
  const isNeeded = shown.length > 0 || help || helpSourceLink || props.userAssistanceDensity === 'efficient';
  return (
    <div id={id} class="kx-field-notes" hidden={!isNeeded}>
      {shown.map((message) => (
        <div key={message.detail} class={`kx-field-message kx-field-message-${message.severity ?? 'error'}`}>
          {message.detail}
        </div>
      ))}
      {shown.length === 0 && help && <div>{help}</div>}
      {helpSourceLink && (
        <a class="kx-field-help-link" href={helpSourceLink} target="_blank" rel="noreferrer">
          {helpSourceText || texts.userAssistance_learnMore()}
        </a>
      )}
    </div>
  );
}
