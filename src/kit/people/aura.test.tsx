/*
 * Checks auras from the parsing of a colour to the rendered ring and frame, and role tags from the
 * store to the pill. The components run for real, and results are read from their classes, custom
 * properties and text.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { AuraFace } from './AuraFace';
import { AuraFrame } from './AuraFrame';
import { auraPalette, isCustomAuraColor } from './auraPalette';
import { RoleTags } from './RoleTags';
import { listCustomRoleTags, roleTagInfo, setCustomRoleTags } from './roleTagInfo';

// Blanks around the digits, capitals and a missing "#" are all accepted, but three-digit hex
// isn't. Named auras have a palette without counting as custom.
test.each([
  { color: 'gold', rgb: '255, 165, 50', custom: false },
  { color: ' #0A0B0C ', rgb: '10, 11, 12', custom: true },
  { color: '0a0b0c', rgb: '10, 11, 12', custom: true },
  { color: '#abc', rgb: undefined, custom: false },
  { color: 'constructor', rgb: undefined, custom: false },
  { color: '', rgb: undefined, custom: false },
])('the aura "$color" is $rgb', ({ color, rgb, custom }) => {
  expect(auraPalette(color)?.rgb).toBe(rgb);
  expect(isCustomAuraColor(color)).toBe(custom);
});

test('the glow of a custom colour is half way to white and a little more', () => {
  // Black gives 255 * 0.55 = 140.25, rounded to 140; white has nowhere to go and stays 255.
  expect(auraPalette('#000000')?.hot).toBe('140, 140, 140');
  expect(auraPalette('#ffffff')?.hot).toBe('255, 255, 255');
});

// An empty ring means that --fc isn't set, which is how getPropertyValue reports a missing
// property.
test.each([
  { aura: 'silver', classes: 'bx-face--aura', ring: '255, 165, 50', because: 'unknown colours are gold' },
  { aura: '00ff00', classes: 'bx-face--aura', ring: '0, 255, 0', because: 'a custom colour' },
  { aura: 'king', classes: 'bx-face--king', ring: '', because: 'earned auras have rings of their own' },
  { aura: 'spectrum', classes: 'bx-aura-spectrum', ring: '', because: 'the rainbow' },
  { aura: undefined, classes: '', ring: '', because: 'no aura, no ring' },
])('a face with the aura $aura: $because', ({ aura, classes, ring }) => {
  // With no name and no picture the face is the fallback letter "?", and half of 25 is 12.5,
  // rounded up to 13px.
  const face = render(<AuraFace name="" auraColor={aura} size={25} />).container.firstElementChild as HTMLElement;
  expect(face.className).toBe(`bx-face bx-face--init ${classes}`.trim());
  expect(face.style.getPropertyValue('--fc')).toBe(ring);
  expect([face.textContent, face.style.fontSize]).toEqual(['?', '13px']);
});

test('a frame begins at level 1 and ends at 5', () => {
  // Undefined means that no glow was drawn at all.
  const periodAt = (level: number) => {
    const glow = render(<AuraFrame level={level}>row</AuraFrame>).container.querySelector<HTMLElement>('.bx-fw__aura');
    return glow?.style.getPropertyValue('--dur');
  };
  // The period tells which level was used: 2.5 counts as 3, and 7 as 5.
  expect([-1, 0.4, 1, 2.5, 7].map(periodAt)).toEqual([undefined, undefined, '2.7s', '1.9s', '1.3s']);
});

// The pill is rendered before its tag is known, so finding the label afterwards proves that the
// subscription redraws it. The row without a slug is dropped; "admin" stays in the list, yet its
// look-up still gives the built-in label. The list is module state, so it is emptied at the end.
test('the site’s own tags join the built-in ones and never replace them', () => {
  const champ = { slug: 'champ', label: 'Season champion', emoji: '🏆', hue: '#FFD700' };
  render(<RoleTags tags={['champ']} />);
  act(() => setCustomRoleTags([champ, { ...champ, slug: 'admin' }, { ...champ, slug: '' }]));
  screen.getByText('Season champion');
  expect(listCustomRoleTags().map(({ slug }) => slug)).toEqual(['champ', 'admin']);
  expect([roleTagInfo('champ').label, roleTagInfo('admin').label]).toEqual(['Season champion', 'Admin']);
  act(() => setCustomRoleTags([]));
  expect(roleTagInfo('champ')).toEqual({ label: 'Champ', emoji: '🏷', hue: '#8AA0B6' });
});
