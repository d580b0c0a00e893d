import { loadTemplateEngine } from '../kernel/templateEngine.ts';

export { bindNodes, compileView, type Preprocessor, registerPreprocessor } from './compiler.ts';

// Only lists and charts show templates.
loadTemplateEngine.fill(async () => (await import('./templateEngine.ts')).bindingTemplateEngine);
