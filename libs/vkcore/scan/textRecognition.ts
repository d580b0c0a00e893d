import { Runtime } from '../runtime/runtime.ts';
import { OcrEngineConfig } from './ocrConfig.ts';
import { OcrWorker } from './ocrWorker.ts';
import { readLines } from './recognizedLines.ts';
import type { ScanCard, Turn } from './scanCard.ts';
import { type ScanStatus, ScanStatusConstants as steps } from './scanStatus.ts';

export type ReportStep = (status: ScanStatus, percentage: number) => void;

/** The camera may not have known which way is up: sideways cards come most often. */
const allTurns: readonly Turn[] = [0, 1, 3, 2];
/** A card that lies wrong gives single words at best. */
const enoughLines = 3;
/** Without a resolution, the engine writes its guess into the console. */
const options = { rotateAuto: true, user_defined_dpi: '300' };
/** Of the whole scan: when the engine is ready, when it begins to read, and when it has read. */
const [ready, start, end] = [0.4, 0.6, 0.9];

async function loadTrainedData(signal: AbortSignal): Promise<Uint8Array> {
  const path = await OcrEngineConfig.paths.getTrainedDataPath();
  const response = await fetch(path, { signal });
  if (!response.ok) throw new Error(`What the engine has learned came with status ${response.status}`);
  return new Uint8Array(await response.arrayBuffer());
}

/** Reads the text of pictures where the device has no way of its own. */
export class TextRecognition {
  static readonly pathProvider = OcrEngineConfig.defaultTessesractConfigPathProvider;

  static getInstance(): TextRecognition {
    return Runtime.current.get(TextRecognition);
  }

  /** The lines of a card, joined by line feeds. The engine is loaded for it and goes afterwards. */
  async recognize(card: ScanCard, signal: AbortSignal, report: ReportStep): Promise<string> {
    const { workerPath, corePath, logger } = await OcrEngineConfig.getLocalDataConfig();
    const lang = { code: 'eng', data: await loadTrainedData(signal) };
    // A bad picture is not worth the time.
    const turns = card.findFault() ? [0 as const] : allTurns;
    let turned = 0;
    const worker = new OcrWorker(workerPath, signal, ({ status, progress }) => {
      logger({ status, progress });
      if (status !== 'recognizing text') return;
      // The first turn is the last one for most cards, so each gets half of what is left.
      const left = 0.5 ** (turned + Number(progress));
      report(steps.OCR_RECOGNITION_PROCESS, end - (end - start) * left);
    });
    try {
      await worker.ask('load', { options: { lstmOnly: true, corePath } });
      await worker.ask('loadLanguage', { langs: [lang], options: { cacheMethod: 'none', lstmOnly: true } });
      await worker.ask('initialize', { langs: lang.code, oem: 1 });
      report(steps.OCR_API_INITIALIZED, ready);
      let best: readonly string[] = [];
      for (const turn of turns) {
        const image = new Uint8Array(await (await card.turn(turn)).arrayBuffer());
        const answer = await worker.ask('recognize', { image, options, output: { blocks: true } });
        const lines = readLines(answer);
        if (lines.length > best.length) best = lines;
        if (best.length >= enoughLines) break;
        turned++;
      }
      report(steps.OCR_RECOGNITION_DONE, end);
      return best.join('\n');
    } finally {
      worker.close();
    }
  }
}
