import type { AriaRole } from 'preact';
import { element } from '../../elements/element.ts';
import { boolean, either, list, oneOf, onlyBound, string } from '../../elements/property.ts';
import type { PropsOf } from '../../vdom/defineComponent.ts';

const text = either(string, onlyBound<() => string>());

export const kxFilePicker = element(
  'kx-file-picker',
  {
    /** MIME types and extensions of the files that can be selected. */
    accept: list(string).or(null),
    capture: oneOf('user', 'environment', 'implementation', 'none').or('none'),
    disabled: boolean.or(false),
    primaryText: text,
    secondaryText: text,
    /** "auto" allows clicking and dropping, or only clicking if the application provides a trigger. */
    selectOn: oneOf('auto', 'click', 'clickAndDrop', 'drop').or('auto'),
    selectionMode: oneOf('multiple', 'single').or('multiple'),
  },
  {
    methods: ['focus', 'blur', '_doSelectHelper'],
    events: { kxBeforeSelect: { cancelable: true }, kxSelect: {}, kxInvalidSelect: {} },
    slots: ['trigger'],
    extension: { _OBSERVED_GLOBAL_PROPS: ['role', 'aria-label'] },
  },
);

export interface FilePickerProps extends PropsOf<typeof kxFilePicker> {
  readonly role?: AriaRole;
  readonly 'aria-label'?: string;
}

/** A reason why files weren't accepted. */
export interface FilePickerMessage {
  readonly severity: 'error';
  readonly summary: string;
}
