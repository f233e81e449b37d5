import { beforeEach, expect, it, vi } from 'vitest';
import { defaultState, type Language } from '#common/store/state.ts';
import { i18n } from '#ui/locales/i18n.ts';
import { connectStore } from '../store/store.ts';
import { chooseLanguage, initLanguage } from './language.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('../platform.ts', () => ({ bridge }));

const start = async (systemLanguage: string, language?: Language): Promise<void> => {
  const state = defaultState();
  Object.assign(state.AppModel, { systemLanguage }, language && { language });
  bridge.ask.mockResolvedValueOnce(state);
  await connectStore();
  await initLanguage();
};

const saveRequest = (payload: Language) => ['StoreDispatchRequest', { action: 'setLanguage', payload }];

beforeEach(() => vi.clearAllMocks());

it.each([
  ['de-AT', 'de', 'Deutsch'],
  ['es-419', 'es', 'Español'],
  ['zh-CN', 'zh_hans', '简体中文'],
  ['ar-YE', 'ar', 'العربية'],
  ['zh-TW', 'en_US', 'ENGLISH'],
  ['cs', 'en_US', 'ENGLISH'],
  ['en-GB', 'en_US', 'ENGLISH'],
  ['', 'en_US', 'ENGLISH'],
])('follows the system locale %j', async (locale, code, text) => {
  await start(locale, { code: 'ja', text: '日本語', byUser: false });
  expect(i18n.locale).toBe(code);
  expect(bridge.send.mock.calls).toEqual([saveRequest({ code, text, byUser: false })]);
});

it('keeps the player’s choice, unless the program has no texts in that language', async () => {
  await start('fr', { code: 'it', text: 'Italiano', byUser: true });
  expect(i18n.locale).toBe('it');
  expect(bridge.send).not.toHaveBeenCalled();

  await start('fr', { code: 'xx', text: '?', byUser: true });
  expect(i18n.locale).toBe('fr');
});

it('uses the last of several quick choices', async () => {
  await Promise.all([chooseLanguage('ar'), chooseLanguage('pl')]);
  expect(i18n.locale).toBe('pl');
  expect(bridge.send).toHaveBeenCalledWith(...saveRequest({ code: 'pl', text: 'Polski', byUser: true }));
});
