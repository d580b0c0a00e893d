import type { Photo } from 'platform';
import { actions, log, offline, Runtime, scan, state, util } from 'vkcore';
import { KeywordsStoreProvider } from '../common/keywordsStoreProvider.ts';
import { TesseractConfigPathProvider } from '../common/tesseractConfigPathProvider.ts';
import { VKErrors } from '../vocabulary/errors.ts';
import { handleAttachmentException, takePhotoFromGallery } from './deviceUtils.ts';
import { scanErrorMessage as errors } from './scanUtils.ts';

const { LOADING_IMAGE, TEXT_REGION_DETECTION, PARSE_CONTACT_INFO, OCR_RECOGNITION_DONE } = scan.ScanStatusConstants;

const reportProgress = (status: string, percentage: number, isDone = false) =>
  state.store.dispatch(actions.scanOcrProcess(status, percentage, isDone));

/** Throws if the scene was too dark. Cameras record its brightness in the photo. */
function assertBrightEnough(exif: Photo['exif']): void {
  const brightness = Number.parseFloat(String(exif?.BrightnessValue));
  if (!(brightness < 0)) return;
  log.VKCoreLogger.getLogger().error(`Captured brightness value ${brightness} less than 0`);
  throw new Error(errors.BRIGHTNESS_ERROR);
}

/** Returns the error that explains why no text was found, or throws it if the scene was too dark. */
function explain({ exif }: Photo, fault: scan.CardFault | undefined): Error {
  assertBrightEnough(exif);
  if (fault?.kind === 'small') return new Error(`${errors.IMAGE_RESOLUTION_ERROR}_${fault.pixels}`);
  return new Error(fault ? errors.BLUR_DETECTION_ERROR : errors.NO_INFORMATION_EXTRACT_ERROR);
}

/** Reads the text of a photo in browsers. Phones have already read it. */
async function readPicture(photo: Photo, signal: AbortSignal): Promise<string> {
  const card = await scan.ScanCard.open(await util.File.readBlobFile(photo.path));
  try {
    reportProgress(TEXT_REGION_DETECTION, 0.15);
    const text = await scan.TextRecognition.getInstance().recognize(card, signal, reportProgress);
    if (text) return text;
    throw explain(photo, card.findFault());
  } finally {
    card.close();
  }
}

async function readCard(photo: Photo, signal: AbortSignal): Promise<scan.CardFields> {
  const start = Date.now();
  const text = photo.recognizedText ?? (await readPicture(photo, signal));
  reportProgress(PARSE_CONTACT_INFO, 0.9);
  const fields = await scan.CardInterpreter.getInstance().parseContactInformation(text);
  const logger = log.VKCoreLogger.getLogger();
  logger.info(`Total processing time: ${Date.now() - start}`);
  if (!fields?.size) {
    logger.info('did not detect any text');
    throw explain(photo, undefined);
  }
  if (photo.path) fields.set('Url', photo.path);
  else logger.info('error with attaching card from cardscan');
  return fields;
}

/** Rejects as soon as the scan is stopped, whatever it's doing. */
function untilStopped<Result>(signal: AbortSignal, work: Promise<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    const stop = () => reject(errors.STOP_SCAN_PROCESS_BY_USER);
    if (signal.aborted) stop();
    signal.addEventListener('abort', stop);
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', stop));
  });
}

async function pickPhoto(): Promise<Photo> {
  try {
    return await takePhotoFromGallery({ quality: 50, shouldScanText: true });
  } catch (error) {
    throw error === VKErrors.USER_CANCEL_IMAGE_GALLERY ? errors.STOP_SCAN_PROCESS_BY_USER : error;
  }
}

/**
 * Reads a business card. If there is no photo, the user chooses one. Never rejects, but calls exactly one of the two
 * callbacks. The state contains the progress under "scan".
 */
export async function contactCardRecognize(
  photo: Photo | null | undefined,
  photoTaken: boolean,
  onSuccess: (fields: scan.CardFields) => void,
  onFailure: (error: unknown) => void,
): Promise<void> {
  const runtime = Runtime.current;
  runtime.provide(scan.TextRecognition.pathProvider, TesseractConfigPathProvider);
  runtime.provide(offline.KeywordsProvider.packaged, KeywordsStoreProvider.getKeywords);
  const signal = scan.ScanProcess.getInstance().begin();
  let fields: scan.CardFields;
  try {
    reportProgress(LOADING_IMAGE, 0);
    if (photoTaken) assertBrightEnough(photo?.exif);
    const card = photo ?? (await pickPhoto());
    reportProgress(LOADING_IMAGE, 0.05);
    fields = await untilStopped(signal, readCard(card, signal));
  } catch (error) {
    log.VKCoreLogger.getLogger().info('error thrown in api', error);
    handleAttachmentException(error);
    if (!runtime.ended.aborted) reportProgress(OCR_RECOGNITION_DONE, 1, true);
    onFailure(error);
    return;
  }
  reportProgress(OCR_RECOGNITION_DONE, 1, true);
  onSuccess(fields);
}

export const cancelScanProcess = (): void => util.Utility.stopScanProcess();
