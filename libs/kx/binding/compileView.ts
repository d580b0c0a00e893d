export { bindNodes, compileView, type Preprocessor, registerPreprocessor } from './compiler.ts';
