import type { scan } from 'vkcore';

/** Where the site has the engine that reads text from pictures. Its server gives the files there a policy of their own. */
export const ocrFolder = '/ocr';

/** The same in browsers and phones, whose web view serves the app's files like a site. */
export const TesseractConfigPathProvider: scan.OcrPathProvider = {
  getTrainedDataPath: async () => `${ocrFolder}/eng.traineddata`,
  getWorkerPath: async () => `${ocrFolder}/worker.min.js`,
  // The worker chooses among the files in there the one that the device runs fastest.
  getCorePath: async () => ocrFolder,
};
