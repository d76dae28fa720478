// Requests to the modelling kernel: documents to show, commands to carry out, changes to keep.
import { randomUUID } from 'node:crypto';
import type { Data } from '../data.ts';
import { findDocument, touch } from '../documents.ts';
import { answerOf, Refusal } from '../model/commands/command.ts';
import { exitSketch, isQuestion, type KernelCommand } from '../model/kernel.ts';
import type { PlainMessage } from '../model/messages/records.ts';
import { seal } from '../model/messages/writer.ts';
import type { OpenModels } from '../openModels.ts';
import { topicOf } from './answers.ts';
import type { Frame } from './frames.ts';
import type { Session } from './Session.ts';
import type { Requests, Sessions } from './Sessions.ts';

/** A step that leads out of a sketch may have changed the part. */
const leadsOut = ({ Mode = '', SketchWorkState }: PlainMessage) =>
  !SketchWorkState && ['undo', 'redo'].includes(Mode);

const commandsIn = ({ body }: Frame): KernelCommand[] => JSON.parse(body);

export function modelling(data: Data, sessions: Sessions, opened: OpenModels): Requests {
  const runOn = (documentId: string, commands: readonly KernelCommand[], user: string) =>
    answerOf(() => opened(documentId).run(commands, user));

  /** Users who follow the sender see what the sender's commands do, after what all are told of them. */
  function run(session: Session, frame: Frame, concernsAll = (_: PlainMessage) => false): void {
    const { documentId = '', mvId = '' } = frame.headers;
    const commands = commandsIn(frame);
    const reply = runOn(documentId, commands, session.id);
    session.show(topicOf(session, frame), reply);
    if (concernsAll(reply)) tellOthers(session, documentId, mvId, reply);
    for (const other of sessions.others(session))
      other.show(`/syncFollowedCommands/${session.id}`, reply, { cmd: commands.at(-1)?.Type ?? '' });
  }

  /** Users who may only read ask here. */
  function ask(session: Session, frame: Frame): void {
    if (!commandsIn(frame).every(isQuestion)) throw new Refusal('没有权限');
    run(session, frame);
  }

  function tellOthers(session: Session, documentId: string, version: string, reply: PlainMessage): void {
    // A refused command changes nothing for followers.
    if (reply.Status) return;
    for (const other of sessions.others(session)) {
      if (other.documentId !== documentId) continue;
      const told = opened(documentId).told(reply, other.id);
      if (told) other.show(`/syncCommands/${version}/${documentId}/${other.id}`, told);
    }
  }

  function load(session: Session, frame: Frame): void {
    const { documentId = '', nodeId = '', needSerialization } = frame.headers;
    // What the document has to tell is for whoever still listens.
    if (session.socket.readyState !== session.socket.OPEN) return;
    session.documentId = documentId;
    const isAlone = sessions.others(session).every(other => other.documentId !== documentId);
    // A client that has kept the model needs only the notice that follows it.
    if (needSerialization === 'false') session.tell(topicOf(session, frame), seal(Buffer.of()));
    else
      session.show(
        topicOf(session, frame),
        answerOf(() => opened(documentId, isAlone).load(session.id)),
      );
    // If the connection breaks, the user's sketch is closed. He finds it in the part again, with all that he has sent.
    const leave = () => tellOthers(session, documentId, nodeId, runOn(documentId, [exitSketch], session.id));
    session.closed.then(() => {
      session.turn = session.turn.then(leave).catch(error => console.error('leaving a document', error));
    });
  }

  function save(session: Session, frame: Frame): void {
    const { projectId = '', documentId = '', activeNodeId: nodeId = '' } = frame.headers;
    const { OperationType: operationType, OperationTarget: operationTarget } = JSON.parse(frame.body);
    const places = { id: randomUUID(), nodeId, projectId, documentId };
    const texts = { createUser: session.user.nickname, operationType, operationTarget };
    touch(data, findDocument(data, documentId));
    data.savedChanges.push(Object.freeze({ ...places, ...texts, createTime: Date.now() }));
    data.keeper.keep();
    session.tell(topicOf(session, frame), '');
  }

  return {
    '/loadDocument': ['Read', load],
    '/queryCommands': ['Read', ask],
    '/executeCommands': ['Write', (session, frame) => run(session, frame, leadsOut)],
    '/executeCommandsAndBroadcast': ['Write', (session, frame) => run(session, frame, () => true)],
    '/saveMicroversion': ['Write', save],
  };
}
