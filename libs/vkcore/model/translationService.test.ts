import { SimulatedPhone } from 'platform/simulated';
import { expect, test } from 'vitest';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { Runtime } from '../runtime/runtime.ts';
import { TranslationService } from './translationService.ts';

test("translates with the app's texts, once there are some", async () => {
  const runtime = new Runtime(await new SimulatedPhone().start()).start();
  await expect(TranslationService.getInstance()).rejects.toMatchObject({
    errorCode: VKCoreErrorCode.TRANSLATION_PROVIDER_NOT_SET,
  });
  TranslationService.setTranslationBundleProvider({ translate: (key, ...values) => `${key} ${values.join(' ')}` });
  const service = await TranslationService.getInstance();
  expect(await service.translate('labels.DAYS', 1, 7)).toBe('labels.DAYS 1 7');
  runtime.end();
});
