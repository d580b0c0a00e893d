import { MetricsLogger } from '../log/metricsLogger.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';

/** Access to secrets in the device's keychain. */
export class KeychainManager {
  readonly #keychain;

  constructor({ platform }: Runtime) {
    this.#keychain = platform.keychain;
    VKCoreLogger.getLogger().info('keychain initialized');
  }

  static getInstance(): KeychainManager {
    return Runtime.current.get(KeychainManager);
  }

  @MetricsLogger()
  async getKey(key: string, serviceName: string): Promise<string | undefined> {
    try {
      return await this.#keychain.get(key, serviceName);
    } catch (error) {
      VKCoreLogger.getLogger().error('Error in getting key from keychain for key : ', key);
      throw error;
    }
  }

  /** Resolves to true when the secret is stored. Otherwise rejects with false, which callers check for. */
  @MetricsLogger()
  async setKey(key: string, serviceName: string, value: string): Promise<true> {
    try {
      await this.#keychain.set(key, serviceName, value);
      return true;
    } catch (error) {
      VKCoreLogger.getLogger().error('Error in setting key into keychain for key : ', key, error);
      throw false;
    }
  }

  /** Stores a secret unless there already is one. Returns the stored secret. */
  async addKey(key: string, serviceName: string, value: string): Promise<string> {
    try {
      return await this.#keychain.add(key, serviceName, value);
    } catch (error) {
      VKCoreLogger.getLogger().error('Error in setting key into keychain for key : ', key, error);
      throw error;
    }
  }
}
