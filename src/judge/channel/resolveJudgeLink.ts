import { getNativeHttpRequest } from '../../platform/nativeHttp';
import { parseUrl } from '../../shared/parseUrl';
import { classifyJudgeLink, keyFromJudgeLink, normalizeJudgeCode, saveJudgeKey } from './judgeLink';
import { fetchLanInfo } from './judgePaths';
import { forgetLanCandidates, lanCandidatesFromInfo, rememberLanCandidates } from './lanMemory';

export type ResolvedLink = { go: 'join'; code: string } | { go: 'nav'; url: string } | { go: 'bad' };

const MIN_CODE_LENGTH = 4;

/** Narrower than where a desk looks for its hub: only addresses that a phone in the hall can have got from a QR code. */
function isPrivateLanHost(host: string): boolean {
  return /^(localhost|127\.0\.0\.1|10(\.\d{1,3}){3}|192\.168(\.\d{1,3}){2}|172\.(1[6-9]|2\d|3[01])(\.\d{1,3}){2})$/.test(
    host,
  );
}

/** This page came from the organizer's laptop, over the hall's Wi-Fi. */
const isLanKitPage = () => location.protocol === 'http:' && isPrivateLanHost(location.hostname);

function judgeCodeFromText(text: string): string {
  return normalizeJudgeCode(parseUrl(text)?.searchParams.get('judge') || text);
}

/** The address itself when it leads to a page on the organizer's laptop. */
function lanKitPageUrl(text: string): string | null {
  const url = parseUrl(text);
  const isOne = url?.protocol === 'http:' && url.searchParams.get('judge') && isPrivateLanHost(url.hostname);
  return isOne ? url.href : null;
}

/** What a scanned or typed text leads to. `onProbe`: a laptop in the hall is being asked, which takes a moment. */
export async function resolveJudgeLink(
  text: string,
  { onProbe }: { onProbe?: () => void } = {},
): Promise<ResolvedLink> {
  const request = getNativeHttpRequest();
  const link = classifyJudgeLink(text, { nativeHttp: request !== null, onLan: isLanKitPage() });
  if (link.kind === 'app-lan') rememberLanCandidates(judgeCodeFromText(text), link.lan);
  if (link.kind === 'app-cloud' && link.forget) forgetLanCandidates(judgeCodeFromText(text));
  if (link.kind === 'kit-probe' && request) {
    const code = normalizeJudgeCode(link.code);
    onProbe?.();
    const info = await fetchLanInfo(request, `http://${link.host}`);
    if (!info?.lp) return { go: 'nav', url: text.trim() };
    rememberLanCandidates(code, lanCandidatesFromInfo(link.host, info.ips));
    saveJudgeKey(code, link.token);
    return { go: 'join', code };
  }
  const page = isLanKitPage() ? null : lanKitPageUrl(text);
  if (page) return { go: 'nav', url: page };
  const code = judgeCodeFromText(text);
  if (code.length < MIN_CODE_LENGTH) return { go: 'bad' };
  saveJudgeKey(code, keyFromJudgeLink(text));
  return { go: 'join', code };
}
