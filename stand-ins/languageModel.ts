/*
 * Answers a messages API with a reply made from the question and the system prompt. A request
 * passes checks of address, key, body and model in that order, and the first that fails decides
 * the error. The texts are then cut to the letters that max_tokens leaves after thinking, so a
 * caller can meet full and cut answers. Nothing is kept between requests.
 */
import { jsonOf } from './requests.ts';
import type { StandIn } from './types.ts';

/** The model thinks before it answers, and that uses tokens too. A token is about four letters. */
const THOUGHT_TOKENS = 900;
const LETTERS_A_TOKEN = 4;

export default {
  name: 'language-model',
  about:
    'A messages API. Any key but "wrong", any model but "retired"; it repeats the question and what it knows, and talks endlessly about a whole year.',
  services: { languageModel: '' },
  begin: () => null,
  handle(request) {
    const { method, path, headers } = request;
    if (method !== 'POST' || path !== '/v1/messages') return refusal(404, 'not_found_error');
    if (!headers['x-api-key'] || headers['x-api-key'] === 'wrong')
      return refusal(401, 'authentication_error');
    const { model, max_tokens, system = '', messages, thinking } = jsonOf(request);
    const isWhole = headers['anthropic-version'] && model && max_tokens > 0 && messages?.[0]?.role === 'user';
    if (!isWhole || thinking?.type === 'disabled') return refusal(400, 'invalid_request_error');
    if (model === 'retired') return refusal(404, 'not_found_error');
    const readiness = /Today's readiness: [^.]*\./.exec(system)?.[0] ?? 'I know nothing about today.';
    const question = messages.at(-1).content;
    const texts = [`You asked: “${question}” `, `${readiness} An easy hour would suit you.\n`];
    // At 19 letters for each token this is longer than any room computed below, so such an answer
    // ends with max_tokens.
    if (/whole year/i.test(question)) texts.push('Then an easy week. '.repeat(max_tokens));

    // With max_tokens at 1000, 100 tokens or 400 letters remain; at 900 or less, only the thinking
    // block is returned.
    let room = Math.max(0, max_tokens - THOUGHT_TOKENS) * LETTERS_A_TOKEN;
    // Measured before the texts are sliced, because slicing uses up room.
    const isCut = texts.join('').length > room;
    const blocks = texts.flatMap((text) => {
      const kept = text.slice(0, room);
      room -= kept.length;
      return kept ? { type: 'text', text: kept } : [];
    });
    const content = [{ type: 'thinking', thinking: '', signature: 'c2lnbmVk' }, ...blocks];
    const stop_reason = isCut ? 'max_tokens' : 'end_turn';
    return { json: { type: 'message', role: 'assistant', model, content, stop_reason } };
  },
} satisfies StandIn<null>;

const refusal = (status: number, type: string) => ({
  status,
  json: { type: 'error', error: { type, message: type.replaceAll('_', ' ') } },
});
