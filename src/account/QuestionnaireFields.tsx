import { CheckField, RadioField } from '../common/widgets/ChoiceField.tsx';
import { FormField, Hint, Note } from './AccountForm.tsx';
import styles from './QuestionnaireFields.module.css';
import {
  answerOther,
  answerTo,
  answerWith,
  other,
  type Question,
  type Questionnaire,
  questionsFor,
  type WorkState,
} from './questionnaire.ts';

type Props = { form: Questionnaire | null; change: (form: Questionnaire | null) => void };

const workStates: Record<WorkState, string> = { ENTERPRISE: '企事业单位', EDUCATION: '教育培训' };

/** The questions about the user's work. Nobody has to answer them. */
export function QuestionnaireFields({ form, change }: Props) {
  const begin = (profession: WorkState) => change({ profession, answers: [] });
  return (
    <section className={styles.questionnaire}>
      <CheckField
        rightText="填写用户问卷（选填）"
        isChecked={form !== null}
        click={() => (form ? change(null) : begin('ENTERPRISE'))}
        wrap={{ width: 'auto' }}
      />
      {form && (
        <>
          <Note>尊敬的用户，感谢您填写本问卷！</Note>
          <Hint>* 请在十分钟内填写完成</Hint>
          <h3>您目前的在职情况：</h3>
          <div className={styles.choices}>
            {(['ENTERPRISE', 'EDUCATION'] as const).map(state => (
              <RadioField
                key={state}
                rightText={workStates[state]}
                isChecked={form.profession === state}
                click={() => begin(state)}
                wrap={{ width: 'auto' }}
              />
            ))}
          </div>
          {questionsFor(form.profession).map(question => (
            <QuestionFields key={question.questionId} question={question} form={form} change={change} />
          ))}
        </>
      )}
    </section>
  );
}

function QuestionFields({ question, form, change }: Props & { question: Question; form: Questionnaire }) {
  const { id, title, option, optionType, notice } = question;
  const { answer = [], other: text = '' } = answerTo(form, question) ?? {};
  const Choice = optionType === 'multipleSelect' ? CheckField : RadioField;
  const put = (value: string) => change(answerWith(form, question, value));
  return (
    <fieldset className={styles.question}>
      <legend>
        {id[form.profession === 'EDUCATION' ? 0 : 1]}. {title}
      </legend>
      {optionType === 'fillBlank' && (
        <>
          <FormField name={notice} label="" defaultValue={answer[0] ?? ''} getInput={put} />
          <Hint>*必须包含中文字符（可以含有其它字符）</Hint>
        </>
      )}
      <div className={styles.choices}>
        {option.map(choice => (
          <Choice
            key={choice}
            rightText={choice}
            isChecked={answer.includes(choice)}
            click={() => put(choice)}
            wrap={{ width: 'auto' }}
          />
        ))}
      </div>
      {answer.includes(other) && (
        <FormField
          name="请填写具体名称"
          defaultValue={text}
          getInput={typed => change(answerOther(form, question, typed))}
        />
      )}
    </fieldset>
  );
}
