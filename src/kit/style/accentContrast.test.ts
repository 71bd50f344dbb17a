/*
 * Checks the contrast formula against known ratios, then the colours derived from an accent
 * against the readable minimum.
 */
import { expect, test } from 'vitest';
import { accentText, contrastOf, textOnAccent } from './accentContrast';

const STEPS = ['00', '33', '66', '99', 'cc', 'ff'];
/**
 * Six steps per channel make 216 colours.
 */
const COLORS = STEPS.flatMap((red) => STEPS.flatMap((green) => STEPS.map((blue) => `#${red}${green}${blue}`)));

test('whatever colour an organization chooses, words in it and on it can be read', () => {
  expect(contrastOf('#000000', '#ffffff')).toBe(21);
  expect(contrastOf('#777777', '#ffffff')).toBeCloseTo(4.48, 2);
  // #181d25 is the plain card ground, 24, 29, 37, that accentText measures against.
  const unreadable = COLORS.filter(
    (accent) => contrastOf(accentText(accent), '#181d25') < 4.5 || contrastOf(textOnAccent(accent), accent) < 4.5,
  );
  expect(unreadable).toEqual([]);
});

test('a colour that can be read stays as it was chosen', () => {
  expect(accentText('#f5b524')).toBe('#f5b524');
});
