import { getElementInfo } from '../../elements/elementError.ts';
import { isPromise } from '../../kernel/isPromise.ts';
import { Logger } from '../../kernel/logger.ts';
import { RequiredValidator } from '../../locale/validation/requiredValidator.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';
import type { Checks } from '../value/checks.ts';
import type { FieldControl, MaybeConverter } from './assistedControl.ts';
import { showLoading } from './waiting.ts';

/** The converter and validators of a form control, cached until the options that they depend on change. */
export class ControlValidation {
  /** The control's built-in validators, by name. */
  readonly implicit: Record<string, ValidatorLike> = {};
  #converter: MaybeConverter | undefined;
  #synchronous: readonly ValidatorLike[] | undefined;
  #required: ValidatorLike | undefined;
  #loading: Promise<void> | undefined;
  #hideLoadingSign: (() => void) | undefined;

  constructor(private readonly control: FieldControl) {}

  /** Undefined unless the converter is loading. */
  get loading(): Promise<void> | undefined {
    return this.#loading;
  }

  /** The current converter. Null if there is none, or while it's loading. */
  get converter(): MaybeConverter {
    if (this.#converter === undefined) {
      const converter = this.control._GetConverter();
      if (isPromise(converter)) return null;
      this.#converter = converter;
    }
    return this.#converter;
  }

  /** Calls `use` as soon as the converter is available. If several are loading, only the last one counts. */
  loadConverter(use: () => void): void {
    const { control } = this;
    this.#hideLoadingSign?.();
    const converter = control._GetConverter();
    if (!isPromise(converter)) {
      this.#loading = undefined;
      this.#converter = converter;
      use();
      return;
    }
    this.#converter = null;
    const release = control._AddBusyState('the converter');
    const hideLoadingSign = showLoading(control);
    const loading = this.#load(converter).then((loadedConverter) => {
      hideLoadingSign();
      release();
      if (this.#loading !== loading) return;
      this.#loading = undefined;
      this.#converter = loadedConverter;
      use();
    });
    this.#hideLoadingSign = hideLoadingSign;
    this.#loading = loading;
  }

  get required(): ValidatorLike {
    this.#required ??= this.#makeRequired();
    return this.#required;
  }

  getAll(): Checks {
    const { control } = this;
    this.#synchronous ??= [
      ...Object.values(control._GetImplicitValidators()),
      ...control._GetNormalizedValidatorsFromOption(),
    ];
    return {
      required: control._IsRequired() ? control._getImplicitRequiredValidator() : undefined,
      synchronous: this.#synchronous,
      asynchronous: control._GetNormalizedAsyncValidatorsFromOption(),
    };
  }

  forgetValidators(): void {
    this.#synchronous = undefined;
  }

  /** Clears the cached converter and "required" validator, because their options may have changed. */
  forget(): void {
    this.#required = undefined;
    // Keep a converter that had to load: the option only contains its promise.
    if (!isPromise(this.control.readOption('converter'))) this.#converter = undefined;
  }

  async #load(converter: Promise<MaybeConverter>): Promise<MaybeConverter> {
    try {
      return await converter;
    } catch (error) {
      Logger.error(`${getElementInfo(this.control._getRootElement())}: Failed to load the converter: %o`, error);
      return null;
    }
  }

  #makeRequired(): ValidatorLike {
    const { control } = this;
    const readText = (name: string) => control.readText(`translations.required.${name}`) || null;
    return new RequiredValidator({
      hint: readText('hint'),
      messageSummary: readText('messageSummary'),
      messageDetail: readText('messageDetail'),
      // A getter, because the label may be added after the control.
      get label() {
        return control._GetLabelText();
      },
    });
  }
}
