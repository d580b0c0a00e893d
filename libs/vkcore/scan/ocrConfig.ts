import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Hook } from '../runtime/hook.ts';
import { Runtime } from '../runtime/runtime.ts';

/** Provides the paths of the text recognition engine, which is part of the application. */
export interface OcrPathProvider {
  getTrainedDataPath(): Promise<string>;
  getWorkerPath(): Promise<string>;
  getCorePath(): Promise<string>;
}

export interface LocalDataConfig {
  readonly logger: (progress: unknown) => void;
  workerPath: string;
  corePath: string;
  /** The app includes the engine's trained data, so the engine doesn't need to cache it. */
  readonly cacheMethod: 'none';
}

export class OcrEngineConfig {
  static readonly defaultTessesractConfigPathProvider = new Hook<OcrPathProvider | undefined>(undefined);

  readonly localDataConfig: LocalDataConfig = {
    logger: (progress) => VKCoreLogger.getLogger().info(JSON.stringify(progress)),
    workerPath: '',
    corePath: '',
    cacheMethod: 'none',
  };

  static get paths(): OcrPathProvider {
    const provider = OcrEngineConfig.defaultTessesractConfigPathProvider.current;
    if (provider) return provider;
    throw new Error('The app provides no text recognition engine');
  }

  static async getLocalDataConfig(): Promise<LocalDataConfig> {
    const { localDataConfig: config } = Runtime.current.get(OcrEngineConfig);
    if (!config.workerPath || !config.corePath) {
      config.workerPath = await OcrEngineConfig.paths.getWorkerPath();
      config.corePath = await OcrEngineConfig.paths.getCorePath();
    }
    return config;
  }
}
