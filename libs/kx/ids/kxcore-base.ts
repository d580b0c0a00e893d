export { AgentUtils } from '../kernel/agent.ts';
export * as Object from '../kernel/equality.ts';
