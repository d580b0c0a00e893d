/*
 * Checks that the service can't be obtained before a provider is set, and that the key and values
 * then reach that provider.
 */
import { expect, test } from 'vitest';
import { useCore } from '../definition/server.testing.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { TranslationService } from './translationService.ts';

useCore();

test('rejects until the app has provided its texts, and then translates with them', async () => {
  // This must come first, since a provider stays set once it's given.
  await expect(TranslationService.getInstance()).rejects.toMatchObject({
    errorCode: VKCoreErrorCode.TRANSLATION_PROVIDER_NOT_SET,
  });
  TranslationService.setTranslationBundleProvider({ translate: (key, ...values) => `${key} ${values.join(' ')}` });
  const service = await TranslationService.getInstance();
  expect(await service.translate('labels.DAYS', 1, 7)).toBe('labels.DAYS 1 7');
});
