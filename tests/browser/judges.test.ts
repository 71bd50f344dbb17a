/*
 * Lets phones score a Swiss match of two players while a laptop runs the event, and checks what
 * both sides show after undo, reload, lost connection, takeover and a missing key. openDesk plays
 * the organizer up to the started match and returns the laptop with the judge link; the phones
 * join through that link. The tests share one server and one browser, but create an event and
 * devices of their own and close those devices at the end.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import {
  copyJudgeLink,
  joinAsJudge,
  openDevice,
  openPhone,
  startJudging,
  tapFinish,
  tapOn,
  WAYS,
  type Way,
} from './hall';
import { openBrowser, press, signIn, startKorvanta, type Korvanta } from './kit';

let korvanta: Korvanta;
let browser: Browser;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta(), openBrowser()]);
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

/** A laptop whose event has its first round, with the link for judges. */
async function openDesk(players: string[], way: Way): Promise<{ page: Page; link: string }> {
  const laptop = await openDevice(browser, way, { permissions: ['clipboard-read', 'clipboard-write'] });
  const page = await laptop.newPage();
  page.on('dialog', (dialog) => void dialog.accept());
  await page.goto(korvanta.address);
  await signIn(page, korvanta.administrator);
  await page.getByLabel('Tournament name').fill('Friday Cup');
  await page.getByLabel('Swiss rounds').selectOption('3 rounds');
  await press(page, /^Create tournament/);
  await press(page, /Bulk add/);
  // The names go to whatever has the focus, so nothing may be clicked between Bulk add and this.
  // The count in the button below then shows whether they were taken as separate players.
  await page.keyboard.type(players.join('\n'));
  await press(page, 'Preview matches');
  await press(page, `Add ${players.length} players`);
  await press(page, /Review & start/);
  await press(page, /^Start Swiss/);
  await press(page, 'Start Swiss match');
  return { page, link: await copyJudgeLink(page) };
}

test.each(WAYS)(
  'over %s a judge scores, takes back and confirms; the laptop has it, also after a reload in the middle',
  async (way) => {
    const { page: desk, link } = await openDesk(['Ana', 'Ben'], way);
    const phone = await openPhone(browser, way);
    const pad = await joinAsJudge(phone, link, 'Tobin');
    await startJudging(pad, /Ana/);
    await pad.getByRole('group', { name: 'Ana' }).waitFor();
    await desk.getByRole('listitem').filter({ hasText: 'Tobin' }).getByText(/ vs /).waitFor();
    // Ana's Xtreme makes 3–0. Ben's Spin makes 3–1 and is undone again, and his Over adds 2, so
    // the laptop has to show 3–2 after its reload.
    await tapFinish(pad, 'Ana', 'Xtreme');
    await tapFinish(pad, 'Ben', 'Spin');
    await tapOn(pad, /^↶ Undo Spin/);
    await tapFinish(pad, 'Ben', 'Over');

    await desk.reload();
    await desk.getByRole('tab', { name: /^Swiss/ }).click();
    // Either player may stand first on the laptop, so both orders pass; \D takes whatever
    // character stands between the numbers.
    await desk
      .getByText(/3\D2|2\D3/)
      .first()
      .waitFor();
    await tapFinish(pad, 'Ana', 'Spin');
    await tapOn(pad, /^Confirm winner/);
    await pad.getByText('✓ Result recorded by the organizer').waitFor();
    await desk
      .getByText(/4\D2|2\D4/)
      .first()
      .waitFor();
    // isEnabled answers for one moment only, hence the poll. With two players a round has one
    // match, so this one result opens round 2.
    await expect.poll(() => desk.getByRole('button', { name: 'Pair Round 2' }).isEnabled()).toBe(true);
    await phone.close();
    await desk.context().close();
  },
);

test('a judge who begins moves no button of the match that is open on the laptop', async () => {
  const { page: desk, link } = await openDesk(['Ana', 'Ben'], 'both ways');
  await desk.getByRole('tab', { name: /^Swiss/ }).click();
  await press(desk, /^R1·M1/);
  const buttons = desk.locator('.bx-score').getByRole('button');
  // offsetTop counts from the parent element and not from the window, so scrolling does not pass
  // for a move.
  const placesOf = () => buttons.evaluateAll((all) => all.map((one) => (one as HTMLElement).offsetTop));
  const before = await placesOf();
  const pad = await joinAsJudge(await openPhone(browser, 'both ways'), link, 'Tobin');
  await startJudging(pad, /Ana/);
  // Without this wait the second measurement could come before the notice, and would prove
  // nothing.
  await desk.getByText(/is scoring this on their phone/).waitFor();
  expect(await placesOf()).toEqual(before);
  await pad.context().close();
  await desk.context().close();
});

test('a judge reads everywhere that a result does not count, also after a reload, and confirms it again', async () => {
  const { page: desk, link } = await openDesk(['Ana', 'Ben'], 'both ways');
  const [phone, other] = [await openPhone(browser, 'both ways'), await openPhone(browser, 'both ways')];
  const [tobin, bea] = [await joinAsJudge(phone, link, 'Tobin'), await joinAsJudge(other, link, 'Bea')];
  const takeOver = async (pad: Page) => {
    await startJudging(pad, /Score/);
    await pad.getByText("Points their phone hasn't sent yet will still be added.").waitFor();
    await tapOn(pad, /Take over this match/);
  };
  await startJudging(tobin, /Score/);
  await tobin.getByRole('group', { name: 'Ana' }).waitFor();
  await desk.getByRole('listitem').filter({ hasText: 'Tobin' }).getByText(/ vs /).waitFor();
  await phone.setOffline(true);
  for (const finish of ['Xtreme', 'Spin']) await tapFinish(tobin, 'Ana', finish);
  await tapOn(tobin, /^Confirm winner/);
  await tobin.getByText('💾 Saved on this phone').waitFor();
  await takeOver(bea);
  // Tobin's phone holds 4–0 for Ana that has not been sent. Once it is online, those points join
  // Ben's Burst of 2 on record, which gives the 4–2 awaited below, but his confirmation does not
  // count because Bea has the match.
  await tapFinish(bea, 'Ben', 'Burst');

  const told = tobin.getByText(/^✗ Not counted: .* the organizer has (4–2|2–4) on record/);
  await phone.setOffline(false);
  await tobin.getByText('Bea is scoring this match').waitFor();
  await told.waitFor();
  await tobin.goBack();
  await tobin.getByText('Score →').waitFor();
  await tobin.reload();
  await tapOn(tobin, /^✗ Not counted/);
  await tapOn(tobin, 'Close');
  await told.waitFor();
  await takeOver(tobin);
  await tobin.getByText(/^The score on record is/).waitFor();
  await tapOn(tobin, /^Confirm winner/);
  await tobin.getByText('✓ Result recorded by the organizer').waitFor();
  await tobin.getByText(/^No open matches/).waitFor();
  // count does not wait, so the two waits above have to come first.
  expect(await told.count()).toBe(0);
  for (const device of [phone, other, desk.context()]) await device.close();
});

test('the organizer is told on any tab who tries to score without the key', async () => {
  const { page: desk, link } = await openDesk(['Ana', 'Ben'], 'both ways');
  const [phone, strange] = [await openPhone(browser, 'both ways'), await openPhone(browser, 'both ways')];
  await joinAsJudge(phone, link, 'Tobin');
  await desk.getByRole('listitem').filter({ hasText: 'Tobin' }).waitFor();
  await desk.getByRole('tab', { name: /^Swiss/ }).click();
  // Cuts the key and whatever follows it off the link. The laptop stands on the Swiss tab by then,
  // so the message has to show there too.
  const pad = await joinAsJudge(strange, link.replace(/&k=.*/, ''), 'Rosa');
  await startJudging(pad, /Ana/);
  await desk.getByText(/Rosa tried to score without a valid key/).waitFor();
  for (const device of [phone, strange, desk.context()]) await device.close();
});
