import { watch } from '../../../common/watch.ts';
import { coeditorManager } from '../../session/coeditors/coeditorManager.ts';
import { openPlace } from '../../session/documents/openPlace.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { type Answer, kernel } from '../../session/hub/kernel.ts';
import { changeDocument } from '../changeDocument.ts';
import type { Variable } from './Variable.ts';
import { VariableCommands } from './VariableCommands.ts';
import { variableManager } from './variableManager.ts';

const { createVariable, editVariable, deleteVariable } = VariableCommands;

/** The names of variables that hold an expression which the user has typed for a single value. */
const expressionName = /expression(\d+)/;

/**
 * What the user has done to the variables by typing expressions. It is recorded when the panel is confirmed or the sketch
 * takes the value. It is undone when the next command begins without that.
 */
class CacheVariableManager {
  /** Made by the panel. */
  cacheVariableList: readonly Variable[] = [];
  /** Changed by the panel: as they were before. No panel changes any yet. */
  oldInfoList: readonly Variable[] = [];
  /** The variables that give the panel its values now, by the titles of the values. */
  readonly given = new Map<string, string>();
  /** Changes when a panel has ended. */
  private turn = 0;

  /**
   * Has the kernel keep an expression, and gives the name of the variable that stands for it. Each has its own, which never
   * changes: an undo leads back to it, and other values may have it too.
   */
  express(wanted: Pick<Variable, 'expression' | 'systemValue' | 'variableType' | 'variableUnit'>): string {
    // Somebody else may be typing one too, and would give it the same number.
    const isAlone = !coeditorManager.hasCompany(openPlace().documentId);
    const own = isAlone ? '' : `_${crypto.randomUUID().slice(-4)}`;
    const variableName = `expression${this.getNewExpressionIndex()}${own}`;
    const made = { ...wanted, variableName, variableValue: wanted.systemValue, variableDescription: '' };
    this.cacheVariableList = [...this.cacheVariableList, made];
    const answered = variableManager.promise(made);
    changeDocument(createVariable(made), () => undefined).then(answered);
    return variableName;
  }

  private getNewExpressionIndex(): number {
    const numbers = variableManager.variableList.map(({ variableName }) =>
      Number(expressionName.exec(variableName)?.[1] ?? -1),
    );
    return Math.max(-1, ...numbers) + 1;
  }

  /**
   * For a change that may need the values typed so far: the next command no longer undoes them. Call the result with what
   * has become of the change and with its commands. It records the variables that they need. The others are left to the
   * command for which they were typed, and undone if that has ended.
   */
  takeTyped(): (outcome: Answer['outcome'], commands: readonly KernelCommand[]) => void {
    const made = this.cacheVariableList;
    this.cacheVariableList = [];
    const isRunning = watch(() => this.turn);
    return (outcome, commands) => {
      if (made.length === 0 || outcome === 'lost' || outcome === 'dropped') return;
      const needed = outcome === 'accepted' ? neededBy(commands, made) : [];
      record(needed);
      for (const [title, name] of this.given)
        if (needed.some(({ variableName }) => variableName === name)) this.given.delete(title);
      const others = made.filter(variable => !needed.includes(variable));
      if (isRunning()) this.cacheVariableList = [...others, ...this.cacheVariableList];
      else undo(others);
    };
  }

  saveCacheVariable(): void {
    record(this.cacheVariableList, this.oldInfoList);
    this.reset();
  }

  deleteCacheVariable(): void {
    undo(this.cacheVariableList, this.oldInfoList);
    this.reset();
  }

  /** Forgets it all and changes nothing. */
  reset(): void {
    this.cacheVariableList = [];
    this.oldInfoList = [];
    this.given.clear();
    this.turn += 1;
  }
}

/** Those that the commands name, and those that these are made of: each is made of earlier ones. */
function neededBy(commands: readonly KernelCommand[], made: readonly Variable[]): readonly Variable[] {
  let text = commands.map(({ Config }) => Config).join();
  return made
    .toReversed()
    .filter(({ variableName, expression }) => {
      const isNamed = text.includes(variableName);
      if (isNamed) text += expression;
      return isNamed;
    })
    .reverse();
}

function record(made: readonly Variable[], changed: readonly Variable[] = []): void {
  const step = (OperationType: string, OperationTarget: string, Commands: readonly KernelCommand[]) =>
    kernel.record({ OperationType, OperationTarget, Commands });
  for (const variable of made)
    step('CreateVariable', `${variable.variableName} = ${variable.expression}`, createVariable(variable));
  for (const old of changed) {
    const now = variableManager.getVariableByFullName(old.variableName);
    if (now && now.expression !== old.expression)
      step('AssignVariable', `new expression : ${now.expression}; `, editVariable(now));
  }
}

function undo(made: readonly Variable[], changed: readonly Variable[] = []): void {
  const step = (commands: readonly KernelCommand[]) => changeDocument(commands, () => undefined);
  // The kernel may have refused to make it, which the user has read.
  const isThere = ({ variableName }: Variable) => variableManager.getVariableByFullName(variableName);
  // Later ones may be made of earlier ones, which the kernel doesn't delete before them.
  for (const variable of made.filter(isThere).reverse()) step(deleteVariable(variable));
  for (const { variableName, expression, variableValue } of changed)
    step(editVariable({ variableName, expression, variableValue: Number(variableValue).toFixed(3) }));
}

/** The variable of that name, if it was made for an expression that the user has typed. */
export function heldExpression(name = ''): Variable | undefined {
  return expressionName.test(name) ? variableManager.getVariableByFullName(name) : undefined;
}

export const cacheVariableManager = new CacheVariableManager();
