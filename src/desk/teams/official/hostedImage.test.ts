/*
 * Checks that the address uploadImage returns is one that isHostedImageUrl accepts, so an uploaded
 * picture can become an official logo.
 */
import { expect, test, vi } from 'vitest';
import { uploadImage } from '../../../backend/client/uploads';
import { isHostedImageUrl } from './hostedImage';

const API = 'https://api.example';
// The address is written out again because vi.mock is hoisted above the constant, which would not
// be set yet when the factory runs.
vi.mock('../../../config', () => ({
  API_BASE_URL: 'https://api.example',
  IMAGE_BASE_URL: 'https://api.example/images/',
}));
vi.mock('../../../backend/client/backendClient', () => ({
  currentAccessToken: async () => 'token',
  REQUEST_TIMEOUT_MS: 1000,
}));
// The other helpers stay real; only the check for a backend is replaced.
vi.mock('../../../backend/client/request', async (original) => ({
  ...(await original<object>()),
  requireBackend: async () => ({}),
}));

test('a picture is stored with the address at which every page finds it', async () => {
  // The server answers with a relative path, and the upload is expected to turn it into a full
  // address.
  vi.stubGlobal('fetch', async () => Response.json({ url: '/images/teams/owl.png' }));
  const url = await uploadImage(new File(['owl'], 'owl.png', { type: 'image/png' }), 'teams');
  expect(url).toBe(`${API}/images/teams/owl.png`);
  // In order: a relative path here, which passes, then another host, the bare folder without a
  // file name, and a page outside the image folder.
  const others = [
    '/images/teams/owl.png',
    'https://elsewhere.example/images/owl.png',
    `${API}/images/`,
    `${API}/p/ana`,
  ];
  expect([url, ...others].map(isHostedImageUrl)).toEqual([true, true, false, false, false]);
});
