import { ProviderError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { MetricsLogger } from '../log/metricsLogger.ts';
import { Runtime } from '../runtime/runtime.ts';

/** The app's texts. */
export interface TranslationBundleProvider {
  translate(key: string, ...values: readonly unknown[]): Promise<string> | string;
}

/** Lets the core say something in the user's language. */
export class TranslationService {
  #provider: TranslationBundleProvider | undefined;

  static setTranslationBundleProvider(provider: TranslationBundleProvider): void {
    Runtime.current.get(TranslationService).#provider = provider;
  }

  @MetricsLogger()
  static async getInstance(): Promise<TranslationService> {
    const service = Runtime.current.get(TranslationService);
    service.#getProvider();
    return service;
  }

  @MetricsLogger()
  async translate(key: string, ...values: readonly unknown[]): Promise<string> {
    return this.#getProvider().translate(key, ...values);
  }

  #getProvider(): TranslationBundleProvider {
    if (this.#provider) return this.#provider;
    throw new ProviderError(VKCoreErrorCode.TRANSLATION_PROVIDER_NOT_SET, 'Translation Provider is not set.');
  }
}
