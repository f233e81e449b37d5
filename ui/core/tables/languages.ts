import type { Locale } from '#ui/locales/i18n.ts';

/** The language selector lists the languages in this order. */
export const languageNames: Readonly<Record<Locale, string>> = {
  zh_hans: '简体中文',
  en_US: 'ENGLISH',
  fr: 'Français',
  de: 'Deutsch',
  es: 'Español',
  it: 'Italiano',
  ja: '日本語',
  ko: '한국인',
  pt: 'Português',
  pl: 'Polski',
  ru: 'Русский язык',
  ar: 'العربية',
};

export const languages = Object.entries(languageNames).map(([code, text]) => ({
  code: code as Locale,
  text,
}));

/** The locales by which operating systems report each language. Any other locale counts as English. */
const systemLocales = Object.entries({
  zh_hans: 'zh-CN zh',
  zh_hant: 'zh-TW',
  fr: 'fr fr-CA fr-CH fr-FR',
  de: 'de de-AT de-CH de-DE',
  es: 'es es-419',
  it: 'it it-CH it-IT',
  ja: 'ja',
  ko: 'ko',
  pt: 'pt pt-BR pt-PT',
  pl: 'pl',
  ru: 'ru',
  cs: 'cs',
  ar: 'ar ar-AE ar-BH ar-DZ ar-EG ar-IQ ar-JO ar-KW ar-LB ar-LY ar-MA ar-OM ar-QA ar-SA ar-SY ar-TN ar-YE',
});

/** The language of a system's locale: "fr" for "fr-CA". The program may have no texts in that language. */
export const formatLanguage = (locale: string): string =>
  systemLocales.find(([, locales]) => locales.split(' ').includes(locale))?.[0] ?? 'en_US';

export const supportedLocale = (code: string): Locale | undefined =>
  languages.find((language) => language.code === code)?.code;
