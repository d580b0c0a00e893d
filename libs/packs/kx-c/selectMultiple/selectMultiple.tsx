import type { ElementOf } from 'kxs/kxelement';
import { Translations } from 'kxs/kxtranslation';
import { SelectMultiple as Field } from 'vdom-components/selectMultiple';
import { useAssistiveText } from '../editableValue/useAssistiveText.ts';
import { defineFormField, type FormFieldProps } from '../formField/defineFormField.tsx';
import { type FormFieldHandle, useFormFieldHandle } from '../formField/handle.ts';
import { selectMultiple } from './properties.ts';
import { useSelectMultipleState } from './useSelectMultipleState.ts';
// Provides the place in the page where components open their popups.
import 'kxs/kxpopupcore';

declare global {
  interface HTMLElementTagNameMap {
    'kx-c-select-multiple': ElementOf<typeof selectMultiple, FormFieldHandle>;
  }
}

function SelectMultipleField({ ref, ...props }: FormFieldProps<typeof selectMultiple>) {
  const { methods, fieldProps } = useSelectMultipleState(props);
  const { hasFailed, retry, ...state } = fieldProps;
  const handle = useFormFieldHandle(ref, methods);
  const assistance = useAssistiveText({ help: props.help, helpHints: props.helpHints });
  return (
    <Field
      {...assistance}
      {...state}
      ref={handle}
      id={props.id}
      isDisabled={props.disabled}
      isReadonly={props.readonly}
      isRequired={props.required}
      itemText={props.itemText}
      label={props.labelHint}
      labelEdge={props.labelEdge}
      labelStartWidth={props.labelStartWidth}
      describedBy={props.describedBy}
      placeholder={props.placeholder}
      textAlign={props.textAlign}
      userAssistanceDensity={props.userAssistanceDensity}
      virtualKeyboard={props.virtualKeyboard}
      failure={hasFailed && <Failure retry={retry} />}
      // The server may be available again.
      onOpen={() => hasFailed && retry()}
    />
  );
}

/** Lets the user try again, for example when the device is back online. */
function Failure({ retry }: { readonly retry: () => void }) {
  const translate = (key: string) => Translations.getTranslatedString(`kx-kxListView.${key}`);
  return (
    <div class="kx-select-multiple-empty" role="alert">
      <p>{translate('msgFetchFailed')}</p>
      <button type="button" class="vkm-button vkm-button-outline" onClick={retry}>
        {translate('labelRetry')}
      </button>
    </div>
  );
}

/** Field for any number of rows of a data provider. Typing only filters the list of rows to choose from. */
export const SelectMultiple = defineFormField(selectMultiple, SelectMultipleField, { busyJoint: ': ' });
