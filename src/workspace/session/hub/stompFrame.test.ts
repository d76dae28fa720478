// A general STOMP library is the peer: what both read alike, any service understands.
import { FrameImpl, type IRawFrameType, Parser } from '@stomp/stompjs';
import { expect, it } from 'vitest';
import { readFrame, writeFrame } from './stompFrame.ts';

function peerReads(bytes: Uint8Array<ArrayBuffer>) {
  const frames: IRawFrameType[] = [];
  new Parser(
    frame => frames.push(frame),
    () => {},
  ).parseChunk(bytes.buffer);
  return frames.map(frame => FrameImpl.fromRawFrame(frame, true));
}

function peerWrites(headers: Record<string, string>, binaryBody: Uint8Array): Uint8Array<ArrayBuffer> {
  const params = { command: 'MESSAGE', headers, binaryBody, escapeHeaderValues: true };
  return new Uint8Array(FrameImpl.marshall(params) as ArrayBuffer);
}

it('writes headers and bodies that the peer reads as they were', () => {
  const headers = { destination: '/syncMessage', message: '显示: 法兰\\盘\n第二行\r', empty: '' };
  const body = JSON.stringify([{ Type: 'undo', Config: null, FeatureUUID: '螺栓' }]);
  expect(peerReads(writeFrame('SEND', headers, body))).toMatchObject([{ command: 'SEND', headers, body }]);
});

it.each([
  ['a body full of line ends and NULs', [0, 10, 10, 0, 13, 10, 13, 10, 0, 255, 0]],
  ['an empty body', []],
])('reads %s where it lies in the frame', (_, values) => {
  const headers = { subscription: 'sub-1', cmd: 'a:b\\c\nd' };
  const bytes = peerWrites(headers, Uint8Array.from(values));
  const frame = readFrame(bytes);
  expect(frame).toMatchObject({ command: 'MESSAGE', headers });
  expect([...(frame?.body ?? [])]).toEqual(values);
  expect(frame?.body.buffer).toBe(bytes.buffer);
});

it('takes a heart-beat for no frame, and refuses a frame that was cut', () => {
  expect(readFrame(new TextEncoder().encode('\n'))).toBeUndefined();
  const bytes = peerWrites({ subscription: 'sub-1' }, new Uint8Array(100));
  expect(() => readFrame(bytes.slice(0, -50))).toThrow();
  expect(() => readFrame(bytes.slice(0, 20))).toThrow();
});
