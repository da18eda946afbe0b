import { jsonOf } from './requests.ts';
import type { StandIn } from './types.ts';

export default {
  name: 'language-model',
  about: 'A messages API. Any key but "wrong"; it answers what it was asked and told.',
  services: { languageModel: '' },
  begin: () => null,
  handle(request) {
    const { method, path, headers } = request;
    if (method !== 'POST' || path !== '/v1/messages') return refusal(404, 'not_found_error');
    if (!headers['x-api-key'] || headers['x-api-key'] === 'wrong')
      return refusal(401, 'authentication_error');
    const { model, max_tokens, system = '', messages } = jsonOf(request);
    const isWhole = headers['anthropic-version'] && model && max_tokens > 0 && messages?.[0]?.role === 'user';
    if (!isWhole) return refusal(400, 'invalid_request_error');
    const readiness = /Today's readiness: [^.]*\./.exec(system)?.[0] ?? 'I know nothing about today.';
    const content = [
      { type: 'text', text: `You asked: “${messages.at(-1).content}” ` },
      { type: 'text', text: `${readiness} An easy hour would suit you.\n` },
    ];
    return { json: { type: 'message', role: 'assistant', model, content, stop_reason: 'end_turn' } };
  },
} satisfies StandIn<null>;

const refusal = (status: number, type: string) => ({
  status,
  json: { type: 'error', error: { type, message: type.replaceAll('_', ' ') } },
});
