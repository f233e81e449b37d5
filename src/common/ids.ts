export const buildGuid = (): string => crypto.randomUUID();

export const getRandomId = (): string =>
  Math.floor(Math.random() * 0xffffff)
    .toString(16)
    .padStart(6, '0');
