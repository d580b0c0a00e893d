/*
 * Forwards each key with its values to the provider that the app has set. Setting the provider and
 * getting the service both go through the current runtime's instance, so the provider must be set
 * first.
 */
import { ProviderError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { timed } from '../log/metricsLogger.ts';
import { Runtime } from '../runtime/runtime.ts';

/** Provides the app's texts. */
export interface TranslationBundleProvider {
  translate(key: string, ...values: readonly unknown[]): Promise<string> | string;
}

/** Translates the core's texts to the user's language. */
export class TranslationService {
  static readonly getInstance = timed('getInstance', async () => {
    const service = Runtime.current.get(TranslationService);
    // Called only for its error, so that callers fail here and not at their first translation.
    service.#getProvider();
    return service;
  });

  /**
   * Looks up the provider at each call, so a later one takes effect.
   */
  readonly translate = timed('translate', async (key: string, ...values: readonly unknown[]) =>
    this.#getProvider().translate(key, ...values),
  );

  #provider: TranslationBundleProvider | undefined;

  static setTranslationBundleProvider(provider: TranslationBundleProvider): void {
    Runtime.current.get(TranslationService).#provider = provider;
  }

  #getProvider(): TranslationBundleProvider {
    if (this.#provider) return this.#provider;
    throw new ProviderError(VKCoreErrorCode.TRANSLATION_PROVIDER_NOT_SET, 'Translation Provider is not set.');
  }
}
