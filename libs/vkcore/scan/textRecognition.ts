import { Runtime } from '../runtime/runtime.ts';
import { OcrEngineConfig } from './ocrConfig.ts';
import { OcrWorker } from './ocrWorker.ts';
import { readLines } from './recognizedLines.ts';
import type { ScanCard, Turn } from './scanCard.ts';
import { type ScanStatus, ScanStatusConstants as steps } from './scanStatus.ts';

export type ReportStep = (status: ScanStatus, percentage: number) => void;

/** Turns to try, because the camera may not know which way is up. Sideways cards are the most common. */
const allRotations: readonly Turn[] = [0, 1, 3, 2];
/**
 * Minimum number of lines in a successfully read card. If a card is turned the wrong way, the engine recognizes at most
 * a few single words.
 */
const enoughLines = 3;
/** Without a resolution, the engine prints its guess to the console. */
const options = { rotateAuto: true, user_defined_dpi: '300' };
/** Progress of the whole scan when the engine is ready, when it starts to read, and when it has finished. */
const [ready, start, end] = [0.4, 0.6, 0.9];

/**
 * Languages of the cards. English has no accents, so names are also read in the others. Reading all languages at once
 * would often give a German name Irish accents.
 */
const [english, ...otherLanguages] = ['eng', 'gle', 'deu'] as const;

/** Loads the data of all languages. The files are in the same folder. */
async function loadTrainedData(signal: AbortSignal): Promise<readonly { code: string; data: Uint8Array }[]> {
  const path = await OcrEngineConfig.paths.getTrainedDataPath();
  const folder = path.slice(0, path.lastIndexOf('/'));
  return Promise.all(
    [english, ...otherLanguages].map(async (code) => {
      const response = await fetch(`${folder}/${code}.traineddata`, { signal });
      if (!response.ok) throw new Error(`Failed to load the engine's trained data: ${response.status}`);
      return { code, data: new Uint8Array(await response.arrayBuffer()) };
    }),
  );
}

/** Recognizes text in pictures on devices that can't do it themselves. */
export class TextRecognition {
  static readonly pathProvider = OcrEngineConfig.defaultTessesractConfigPathProvider;

  static getInstance(): TextRecognition {
    return Runtime.current.get(TextRecognition);
  }

  /** Returns the lines of a card, joined by line feeds. The engine is loaded only for this call. */
  async recognize(card: ScanCard, signal: AbortSignal, report: ReportStep): Promise<string> {
    const { workerPath, corePath, logger } = await OcrEngineConfig.getLocalDataConfig();
    const langs = await loadTrainedData(signal);
    // Turning a faulty picture isn't worth the time.
    const rotations = card.findFault() ? [0 as const] : allRotations;
    let readings = 0;
    const worker = new OcrWorker(workerPath, signal, ({ status, progress }) => {
      logger({ status, progress });
      if (status !== 'recognizing text') return;
      // The number of readings isn't known in advance, so each one gets half of the remaining progress.
      const remaining = 0.5 ** (readings + Number(progress));
      report(steps.OCR_RECOGNITION_PROCESS, end - (end - start) * remaining);
    });
    const read = async (image: Uint8Array) => {
      const answer = await worker.call('recognize', { image, options, output: { blocks: true } });
      readings++;
      return answer;
    };
    const chooseLanguage = (code: string) => worker.call('initialize', { langs: code, oem: 1 });
    try {
      await worker.call('load', { options: { lstmOnly: true, corePath } });
      await worker.call('loadLanguage', { langs, options: { cacheMethod: 'none', lstmOnly: true } });
      await chooseLanguage(english);
      report(steps.OCR_API_INITIALIZED, ready);
      let best: { readonly lineCount: number; readonly image: Uint8Array; readonly answer: unknown } | undefined;
      for (const turn of rotations) {
        const image = new Uint8Array(await (await card.turn(turn)).arrayBuffer());
        const answer = await read(image);
        const lineCount = readLines(answer).length;
        if (lineCount > (best?.lineCount ?? 0)) best = { lineCount, image, answer };
        if (lineCount >= enoughLines) break;
      }
      const otherAnswers: unknown[] = [];
      for (const code of best ? otherLanguages : []) {
        await chooseLanguage(code);
        if (best) otherAnswers.push(await read(best.image));
      }
      report(steps.OCR_RECOGNITION_DONE, end);
      return readLines(best?.answer, ...otherAnswers).join('\n');
    } finally {
      worker.close();
    }
  }
}
