import { getElementInfo } from '../../elements/elementError.ts';
import { isPromise } from '../../kernel/isPromise.ts';
import { Logger } from '../../kernel/logger.ts';
import type { ConverterLike } from '../../locale/converter/converter.ts';
import { getConverterInstance } from '../../locale/converter/converterUtils.ts';
import { RequiredValidator } from '../../locale/validation/requiredValidator.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';
import type { Checks } from '../value/checks.ts';
import { LabelledControl } from './labelledControl.ts';
import type { EditableValueOptions } from './options.ts';
import { _GetNormalizedValidatorsFromOption, isValidator } from './validators.ts';

type MaybeConverter = ConverterLike | null;

/** Knows by what a control reads, writes and checks its value. */
export abstract class CheckedControl<
  Options extends EditableValueOptions = EditableValueOptions,
> extends LabelledControl<Options> {
  #converter: MaybeConverter | undefined;
  #synchronous: readonly ValidatorLike[] | undefined;
  #required: ValidatorLike | undefined;
  readonly #implicit: Record<string, ValidatorLike> = {};
  /** There while the converter loads. */
  protected _loading: Promise<void> | undefined;
  #endLoadingSign: (() => void) | undefined;

  /** Overridden by controls that convert even when the page provides no converter. */
  protected _GetDefaultConverter(): MaybeConverter {
    return null;
  }

  /** A promise while the converter loads. */
  protected _GetConverter(): MaybeConverter | Promise<MaybeConverter> {
    const converter = this.readOption('converter');
    const make = (found: unknown) => getConverterInstance(found) ?? this._GetDefaultConverter();
    return isPromise(converter) ? converter.then(make) : make(converter);
  }

  /** The converter in use; none while it loads. */
  protected _GetReadyConverter(): MaybeConverter {
    if (this.#converter === undefined) {
      const converter = this._GetConverter();
      if (isPromise(converter)) return null;
      this.#converter = converter;
    }
    return this.#converter;
  }

  protected _UseConverter(converter: MaybeConverter | undefined): void {
    this.#converter = converter;
  }

  /** Puts the converter to use, at once or when it is there. Of several that load, only the last one counts. */
  protected _FollowConverter(use: () => void): void {
    this.#endLoadingSign?.();
    const converter = this._GetConverter();
    if (!isPromise(converter)) {
      this._loading = undefined;
      this._UseConverter(converter);
      use();
      return;
    }
    this._UseConverter(null);
    const release = this._AddBusyState('the converter');
    const endSign = this._ShowLoading();
    const loading = this.#load(converter).then((found) => {
      endSign();
      release();
      if (this._loading !== loading) return;
      this._loading = undefined;
      this._UseConverter(found);
      use();
    });
    this.#endLoadingSign = endSign;
    this._loading = loading;
  }

  /** Checks that the control adds by itself, by name. They run before those of the page. */
  protected _GetImplicitValidators(): Readonly<Record<string, ValidatorLike>> {
    return this.#implicit;
  }

  /** Replaces one of the control's own checks, or ends it. */
  protected _setValidatorOption(name: string, validator: ValidatorLike | null): void {
    if (validator) this.#implicit[name] = validator;
    else delete this.#implicit[name];
    this._ResetAllValidators();
  }

  protected _GetNormalizedValidatorsFromOption(): readonly ValidatorLike[] {
    return _GetNormalizedValidatorsFromOption(this.readOption('validators'), {
      converter: this._GetReadyConverter(),
      label: this._GetLabelText(),
    });
  }

  protected _GetNormalizedAsyncValidatorsFromOption(): readonly ValidatorLike[] {
    const validators = this.readOption('asyncValidators');
    return Array.isArray(validators) ? validators.filter(isValidator) : [];
  }

  protected _getImplicitRequiredValidator(): ValidatorLike {
    this.#required ??= this.#makeRequiredValidator();
    return this.#required;
  }

  protected _GetChecks(): Checks {
    this.#synchronous ??= [
      ...Object.values(this._GetImplicitValidators()),
      ...this._GetNormalizedValidatorsFromOption(),
    ];
    return {
      required: this._IsRequired() ? this._getImplicitRequiredValidator() : undefined,
      synchronous: this.#synchronous,
      asynchronous: this._GetNormalizedAsyncValidatorsFromOption(),
    };
  }

  protected _ResetAllValidators(): void {
    this.#synchronous = undefined;
  }

  /** Forgets what was made of the options. */
  protected _ResetComponentState(): void {
    this.#required = undefined;
    // One that had to load stays: the option only holds the promise of it.
    if (!isPromise(this.readOption('converter'))) this.#converter = undefined;
    this._ResetAllValidators();
  }

  async #load(converter: Promise<ConverterLike | null>): Promise<ConverterLike | null> {
    try {
      return await converter;
    } catch (error) {
      Logger.error(`${getElementInfo(this._getRootElement())}: The converter could not be loaded. %o`, error);
      return null;
    }
  }

  #makeRequiredValidator(): ValidatorLike {
    const readText = (name: string) => this.readText(`translations.required.${name}`) || null;
    const getLabel = () => this._GetLabelText();
    return new RequiredValidator({
      hint: readText('hint'),
      messageSummary: readText('messageSummary'),
      messageDetail: readText('messageDetail'),
      // The label may come after the control.
      get label() {
        return getLabel();
      },
    });
  }
}
