export {
  type EnhancementConfiguration,
  getEnhancedDataProvider,
} from '../providers/enhanced/getEnhancedDataProvider.ts';
