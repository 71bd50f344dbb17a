const LIGATURES: Record<string, string> = {
  Æ: 'AE',
  æ: 'ae',
  ß: 'ss',
  Þ: 'TH',
  þ: 'th',
  Ð: 'D',
  ð: 'd',
  Ø: 'O',
  ø: 'o',
};

/** Two names with the same fold are one name: capitals, accents, spaces and signs don't count. */
export function foldTeamName(name: string): string {
  return name
    .replace(/[ÆæßÞþÐðØø]/g, (letter) => LIGATURES[letter]!)
    .replace(/[À-ÖØ-öø-ÿ]/g, (letter) => letter.normalize('NFD')[0]!)
    .toLowerCase()
    .replace(/[^a-z0-9]/g, '');
}

/** The name as an official team may carry it: without symbols and emoji. */
export function cleanTeamName(name: string): string {
  const tidy = (text: string) => text.replace(/\s+/g, ' ').trim();
  return tidy(tidy(name).replace(/[^A-Za-z0-9À-ÖØ-öø-ÿ .,'&!?#+()_-]/g, ''))
    .slice(0, 40)
    .trim();
}

/** An official name needs two letters or digits. */
export const isTeamName = (name: string) => foldTeamName(cleanTeamName(name)).length >= 2;
