import type { scan } from 'vkcore';

/**
 * Folder on the site with the engine that reads text from pictures. The server applies a separate content policy to it.
 */
export const ocrFolder = '/ocr';

/** The paths are the same in browsers and on phones, whose web view serves the app's files like a website. */
export const TesseractConfigPathProvider: scan.OcrPathProvider = {
  getTrainedDataPath: async () => `${ocrFolder}/eng.traineddata`,
  getWorkerPath: async () => `${ocrFolder}/worker.min.js`,
  // The worker chooses the file in this folder that runs fastest on the device.
  getCorePath: async () => ocrFolder,
};
